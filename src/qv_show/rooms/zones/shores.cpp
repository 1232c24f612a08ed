#include "qv_show/rooms/zones/shores.hpp"

#include <algorithm>
#include <cmath>

#include "qv_show/rooms/noise.hpp"

namespace qv_show::rooms {

using engine::Vec2;
using qv_sim::arena::Arena;
using qv_sim::arena::Piece;
using qv_sim::config::ZoneKind;
using qv_sim::geom::Footprint;

namespace {

// Makes the depth grow faster where a pool is narrow, so that its hot shore is narrower there and leaves room for
// crust.
void steepen(std::vector<float>& depths, int side, float cell) {
    constexpr float wide = 1.6f, steepest = 4;
    const int reach = static_cast<int>(wide / cell);
    std::vector<float> most = depths;
    for (const int step : {1, side}) {
        const std::vector<float> before = most;
        for (int i = 0; i < side * side; ++i) {
            const int place = i / step % side;
            for (int k = std::max(-reach, -place); k <= std::min(reach, side - 1 - place); ++k)
                most[static_cast<std::size_t>(i)] =
                    std::max(most[static_cast<std::size_t>(i)], before[static_cast<std::size_t>(i + k * step)]);
        }
    }
    for (std::size_t i = 0; i < depths.size(); ++i)
        depths[i] *= std::clamp(wide / std::max(most[i], 0.01f), 1.0f, steepest);
}

}  // namespace

Shore::Shore(const Arena& arena, qv_cube::Room room, ZoneKind kind)
    : look_(zone_look(kind)), side_(arena.shape.room_size), seed_(static_cast<std::uint32_t>(room)) {
    const auto& layout = arena.layouts[room];
    for (const auto& zone : layout.zones)
        if (zone.kind == kind) pools_.push_back(zone.shape);
    if (kind == ZoneKind::Water) surround_things(layout.pieces);
    if (kind == ZoneKind::Lava) flood_islands();
}

float Shore::metres_into_cap(Vec2 at) const { return depth(at) - look_.inset - 1.5f * look_.rim * wave(at); }
float Shore::metres_into_rim(Vec2 at) const {
    return std::min(depth(at) + look_.soaked, to_border(at)) - 0.5f * look_.rim * wave(at);
}

float Shore::soaked(Vec2 at) const {
    const float from_edge = std::max(metres_into_rim(at), 0.0f), to_cap = std::max(-metres_into_cap(at), 0.0f);
    const float share = from_edge > 0 ? from_edge / (from_edge + to_cap) : 0;
    return share * (2 - share);
}

// Round things that stand in water are surrounded by it, even where they reach over the edge of the pool: that strip is
// too narrow to stand in.
void Shore::surround_things(const std::vector<Piece>& pieces) {
    constexpr float round = 0.65f;
    for (const Piece& piece : pieces) {
        const Footprint foot = footprint(piece.solid);
        const auto* disc = std::get_if<qv_sim::geom::Disc>(&foot);
        if (disc && std::ranges::any_of(pools_, [&](const Footprint& pool) { return contains(pool, disc->center); }))
            surrounded_things_.push_back({disc->center, disc->radius + round});
    }
}

// Floods dry ground between patches that is too small for an island: it would look cut out.
void Shore::flood_islands() {
    constexpr int count = 80;
    constexpr float highest = 0.35f, apart = 0.5f;
    const auto place = [&](int cell) {
        const Vec2 at{static_cast<float>(cell % count), static_cast<float>(cell / count)};
        return (at + Vec2{0.5f, 0.5f}) * (side_ / count);
    };
    std::vector<float> depths;
    for (int i = 0; i < count * count; ++i) depths.push_back(metres_into_cap(place(i)));
    std::vector<int> island;
    for (int first = 0; first < count * count; ++first) {
        bool is_small = true;
        const auto visit = [&](int cell) {
            float& depth = depths[static_cast<std::size_t>(cell)];
            if (depth > 0) return;
            is_small = is_small && depth > -highest;
            depth = 1;
            island.push_back(cell);
        };
        island.clear();
        visit(first);
        for (std::size_t next = 0; next < island.size(); ++next) {
            const int cell = island[next];
            if (cell % count > 0) visit(cell - 1);
            if (cell % count < count - 1) visit(cell + 1);
            if (cell >= count) visit(cell - count);
            if (cell < count * (count - 1)) visit(cell + count);
        }
        if (!is_small) continue;
        for (const int cell : island)
            if (std::ranges::none_of(flooded_islands_, [&](Vec2 at) { return length(at - place(cell)) < apart; }))
                flooded_islands_.push_back(place(cell));
    }
}

float Shore::wave(Vec2 at) const { return value_noise({at.x * 0.6f, at.y * 0.6f, 0}, seed_); }
float Shore::depth(Vec2 at) const {
    constexpr float filled = 1.5f;
    float most = -side_, next = -side_;
    for (const Footprint& shape : pools_) {
        const float deep = depth_in(shape, at);
        next = std::max(next, std::min(most, deep));
        most = std::max(most, deep);
    }
    const float notch = std::max(filled - (most - next), 0.0f);
    float deep = most + notch * notch / (4 * filled);
    for (const qv_sim::geom::Disc& round : surrounded_things_) deep = std::max(deep, depth_in(round, at));
    float risen = 0;
    for (const Vec2 island : flooded_islands_) risen = std::max(risen, 0.9f - dot(at - island, at - island));
    deep += risen;
    // There is a shore at the edge of the flat floor, too. It is steep, so that something remains of small pools, and
    // rounded where it begins.
    constexpr float rounded = 0.8f;
    const float border = 2.5f * to_border(at);
    const float corner = std::max(rounded - std::abs(deep - border), 0.0f);
    return std::min(deep, border) - corner * corner / (4 * rounded);
}

float Shore::to_border(Vec2 at) const { return std::min({at.x, at.y, side_ - at.x, side_ - at.y}); }
float Shore::depth_in(const Footprint& shape, Vec2 at) const {
    if (const auto* disc = std::get_if<qv_sim::geom::Disc>(&shape)) return disc->radius - length(at - disc->center);
    const auto& rect = std::get<qv_sim::geom::Rect>(shape);
    const Vec2 half = (rect.max - rect.min) * 0.5f, from = at - rect.min - half;
    const float round = std::min({look_.round, half.x, half.y});
    const Vec2 over{std::abs(from.x) - half.x + round, std::abs(from.y) - half.y + round};
    const Vec2 beyond{std::max(over.x, 0.0f), std::max(over.y, 0.0f)};
    // Rounded inside as well, where the shore lies, or small pools would end in points.
    const float corner = std::max(round - std::abs(over.x - over.y), 0.0f);
    const float out = std::max(over.x, over.y) + (round > 0 ? corner * corner / (4 * round) : 0);
    return round - length(beyond) - std::min(out, 0.0f);
}

float metres_into_water(const Arena& arena, qv_cube::Room room, Vec2 at) {
    return Shore(arena, room, ZoneKind::Water).metres_into_cap(at);
}

engine::asset::Image shore_map(const Arena& arena, qv_cube::Room room, ZoneKind kind) {
    constexpr int side = 128;
    constexpr float outside = 0.5f, range = 4.5f;
    const Shore shore(arena, room, kind);
    std::vector<float> depths;
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x)
            depths.push_back(shore.metres_into_cap(Vec2{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f} *
                                                   (arena.shape.room_size / static_cast<float>(side))));
    if (kind == ZoneKind::Lava) steepen(depths, side, arena.shape.room_size / static_cast<float>(side));
    engine::asset::Image image{
        .width = side, .height = side, .format = engine::asset::PixelFormat::r8, .only_for_drawing = true};
    for (const float depth : depths)
        image.pixels.push_back(
            static_cast<std::uint8_t>(std::lround(255 * std::clamp((depth + outside) / range, 0.0f, 1.0f))));
    return image;
}

}  // namespace qv_show::rooms

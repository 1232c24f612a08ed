#include "qv_sim/worldgen/pieces.hpp"

#include <algorithm>
#include <cmath>
#include <optional>

#include "qv_sim/geom/trig.hpp"
#include "qv_sim/worldgen/field.hpp"

namespace qv_sim::worldgen {

namespace {

constexpr std::uint8_t along_u = 0, along_v = 1;

std::uint8_t main_axis(Vec2 direction) { return std::abs(direction.x) >= std::abs(direction.y) ? along_u : along_v; }

std::uint8_t pick_axis(config::Along wanted, std::optional<std::uint8_t> run, Stream& stream) {
    if (wanted != config::Along::Auto) return wanted == config::Along::U ? along_u : along_v;
    if (run) return *run;
    return stream.coin() ? along_v : along_u;
}

// Draws the sizes of one obstacle; in a run it lies along the run unless the template says otherwise.
Item random_item(const config::ItemTemplate& kind, std::optional<std::uint8_t> run, Stream& stream) {
    geom::Solid solid;
    const auto lie = [&](float half_length, float half_width) {
        solid.axis = pick_axis(kind.along, run, stream);
        solid.half.x = solid.axis == along_u ? half_length : half_width;
        solid.half.y = solid.axis == along_u ? half_width : half_length;
    };
    if (const auto* box = std::get_if<config::ItemBox>(&kind.shape)) {
        const float length = draw(box->length, stream), width = draw(box->width, stream);
        const float height = draw(box->height, stream);
        solid.form = geom::Form::Box;
        lie(length / 2, width / 2);
        solid.axis = 2;
        solid.half.z = solid.center.z = height / 2;
    } else if (const auto* post = std::get_if<config::ItemPost>(&kind.shape)) {
        const float radius = draw(post->radius, stream), height = draw(post->height, stream);
        solid.form = geom::Form::Cylinder;
        solid.half = {radius, radius, height / 2};
        solid.center.z = height / 2;
    } else if (const auto* log = std::get_if<config::ItemLog>(&kind.shape)) {
        const float radius = draw(log->radius, stream), length = draw(log->length, stream);
        solid.form = geom::Form::Cylinder;
        lie(length / 2, radius);
        solid.half.z = solid.center.z = radius;
    } else {
        const auto& ball = std::get<config::ItemBall>(kind.shape);
        const float radius = draw(ball.radius, stream);
        solid.form = geom::Form::Ball;
        solid.half = {radius, radius, radius};
        solid.center.z = radius * ball.lift;
    }
    return {&kind, solid};
}

// `group` is the index of the piece: obstacles of one row or ring keep no distance from each other.
void lay(Draft& draft, const config::Scatter& piece, std::uint32_t, Stream& stream) {
    const std::uint32_t count = draw(piece.count, stream);
    for (std::uint32_t i = 0; i < count; ++i) scatter_one(draft, piece.item, piece.area, piece.gap, tries, stream);
}

struct Hole {
    float from, to;
};
std::vector<Hole> random_openings(const config::Row& piece, float length, Stream& stream) {
    std::vector<Hole> holes(draw(piece.openings, stream));
    for (Hole& hole : holes) {
        const float width = std::min(draw(piece.opening, stream), length);
        hole.from = stream.unit() * (length - width);
        hole.to = hole.from + width;
    }
    return holes;
}

// How much of a line in this direction a solid takes up.
float extent_along(const geom::Solid& solid, Vec2 direction) {
    if (solid.form != geom::Form::Box && solid.half.x == solid.half.y) return 2 * solid.half.x;
    const float across_u = solid.half.x / std::max(std::abs(direction.x), 1e-6f);
    const float across_v = solid.half.y / std::max(std::abs(direction.y), 1e-6f);
    return 2 * std::min(across_u, across_v);
}

// Limits how many tiny items a row can have.
constexpr float least_step = 0.05f;

void lay(Draft& draft, const config::Row& piece, std::uint32_t group, Stream& stream) {
    const Vec2 way = piece.to - piece.from;
    const float run = length(way);
    const Vec2 direction = way * (1 / run), side{-direction.y, direction.x};
    const std::vector<Hole> holes = random_openings(piece, run, stream);
    for (float at = 0; at < run;) {
        const Item item = random_item(piece.item, main_axis(way), stream);
        const float shift = (2 * stream.unit() - 1) * piece.jitter, gap = draw(piece.gap, stream);
        const float extent = extent_along(item.solid, direction);
        const auto hole = std::ranges::find_if(holes, [&](const Hole& h) { return h.from < at + extent && at < h.to; });
        if (hole != holes.end()) {
            at = hole->to;
            continue;
        }
        const float middle = at + extent / 2;
        if (middle > run) break;
        put(draft, item, draft.drift + piece.from + direction * middle + side * shift, group, piece.clearance);
        at += std::max(extent + gap, least_step);
    }
}

void lay(Draft& draft, const config::Ring& piece, std::uint32_t group, Stream& stream) {
    const std::uint32_t count = draw(piece.count, stream);
    const float radius = draw(piece.radius, stream);
    const Vec2 center = draft.drift + piece.center + random_offset(piece.offset, stream);
    const float start = piece.arc.from + stream.unit() * piece.spin;
    const float arc = piece.arc.to - piece.arc.from;
    const float parts = static_cast<float>(arc >= 360 ? count : std::max(count, 2u) - 1);
    for (std::uint32_t i = 0; i < count; ++i) {
        const auto [sin, cos] = geom::sin_cos_deg(start + arc * static_cast<float>(i) / parts);
        const Item item = random_item(piece.item, main_axis({-sin, cos}), stream);
        const float distance = radius + (2 * stream.unit() - 1) * piece.jitter;
        put(draft, item, center + Vec2{cos, sin} * distance, group, piece.clearance);
    }
}

void lay(Draft& draft, const config::Block& piece, std::uint32_t group, Stream& stream) {
    const Item item = random_item(piece.item, {}, stream);
    for (int t = 0; t < (piece.offset > 0 ? tries : 1); ++t)
        if (put(draft, item, draft.drift + piece.at + random_offset(piece.offset, stream), group, piece.clearance))
            return;
}

// An area around a fixed point drifts along with what stands there.
config::Area drifted(const Draft& draft, config::Area area) {
    if (auto* disc = std::get_if<config::AreaDisc>(&area)) disc->center = disc->center + draft.drift;
    return area;
}

geom::Footprint random_outline(const config::PatchShape& shape, Stream& stream) {
    if (const auto* disc = std::get_if<config::PatchDisc>(&shape)) return geom::Disc{{}, draw(disc->radius, stream)};
    const auto& rect = std::get<config::PatchRect>(shape);
    const float u = draw(rect.size_u, stream) / 2, v = draw(rect.size_v, stream) / 2;
    return geom::Rect{{-u, -v}, {u, v}};
}

// Rectangles are clipped to the floor.
geom::Footprint outline_at(const geom::Footprint& outline, Vec2 at, float flat) {
    if (const auto* disc = std::get_if<geom::Disc>(&outline)) return geom::Disc{at, disc->radius};
    const auto& rect = std::get<geom::Rect>(outline);
    const auto cut = [&](Vec2 p) { return Vec2{std::clamp(p.x, 0.0f, flat), std::clamp(p.y, 0.0f, flat)}; };
    return geom::Rect{cut(at + rect.min), cut(at + rect.max)};
}

void lay(Draft& draft, const config::Patch& piece, std::uint32_t, Stream& stream) {
    const std::uint32_t count = draw(piece.count, stream);
    for (std::uint32_t i = 0; i < count; ++i) {
        const geom::Footprint outline = random_outline(piece.shape, stream);
        for (int t = 0; t < (piece.apart > 0 ? tries_apart : tries); ++t) {
            const geom::Footprint zone =
                outline_at(outline, random_point(drifted(draft, piece.area), draft.flat, stream), draft.flat);
            const bool apart =
                piece.apart <= 0 || std::ranges::none_of(draft.layout.zones, [&](const arena::Zone& other) {
                    return other.kind == piece.zone && geom::gap(zone, other.shape) < piece.apart;
                });
            if (!apart || !zone_fits(draft, piece.zone, zone)) continue;
            draft.layout.zones.push_back({piece.zone, zone});
            break;
        }
    }
}

void lay(Draft& draft, const config::Deco& piece, std::uint32_t, Stream& stream) {
    const std::uint32_t count = draw(piece.count, stream);
    for (std::uint32_t i = 0; i < count; ++i) {
        const Vec2 at = random_point(piece.area, draft.flat, stream);
        const float size = draw(piece.size, stream);
        draft.layout.decorations.push_back({piece.prop,
                                            {std::clamp(at.x, 0.0f, draft.flat), std::clamp(at.y, 0.0f, draft.flat)},
                                            size,
                                            static_cast<std::uint32_t>(stream.next_u64() >> 32)});
    }
}

void lay(Draft& draft, const config::Field& piece, std::uint32_t, Stream& stream) { flood(draft, piece, stream); }

void lay(Draft&, const config::Place&, std::uint32_t, Stream&) {}  // laid before all else

bool happens(const config::Piece& piece, Stream& stream) {
    return std::visit(
        [&](const auto& p) {
            if constexpr (requires { p.chance; }) return !(p.chance < 1) || stream.unit() < p.chance;
            return true;
        },
        piece);
}

// Tries the areas of its place in turn, starting with a random one.
void put_item(Draft& draft, const config::Place& place, float least_from_spawn, Stream& stream) {
    const auto marker = place.marker == config::PlaceMarker::Weapon ? arena::Marker::Firearm : arena::Marker::Medkit;
    const auto areas = static_cast<std::uint32_t>(place.or_in.size() + 1);
    const std::uint32_t first = stream.below(areas);
    for (std::uint32_t i = 0; i < areas; ++i) {
        const std::uint32_t chosen = (first + i) % areas;
        const config::Area& area = chosen == 0 ? place.area : place.or_in[chosen - 1];
        if (put_marker(draft, marker, drifted(draft, area), least_from_spawn, stream)) return;
    }
}

bool put_items(Draft& draft, const std::vector<config::Piece>& pieces, float least_from_spawn, Stream& stream) {
    for (const config::Piece& piece : pieces)
        if (const auto* place = std::get_if<config::Place>(&piece)) put_item(draft, *place, least_from_spawn, stream);
    for (auto marker : {arena::Marker::Firearm, arena::Marker::Medkit})
        if (!draft.laid[std::size_t(marker)] &&
            !put_marker(draft, marker, config::AreaRoom{}, least_from_spawn, stream))
            return false;
    return true;
}

}  // namespace

void scatter_one(Draft& draft, const config::ItemTemplate& kind, const config::Area& area, float gap, int most_tries,
                 Stream& stream) {
    const Item item = random_item(kind, {}, stream);
    const auto alone = static_cast<std::uint32_t>(~draft.standing.size());  // a group of its own
    for (int t = 0; t < most_tries; ++t)
        if (put(draft, item, random_point(area, draft.flat, stream), alone, gap)) return;
}

bool run_pieces(Draft& draft, const std::vector<config::Piece>& pieces, const std::vector<bool>& enabled,
                float least_from_spawn, Stream& stream) {
    if (!put_items(draft, pieces, least_from_spawn, stream)) return false;
    for (std::size_t i = 0; i < pieces.size(); ++i)
        if (const auto* field = std::get_if<config::Field>(&pieces[i]); field && enabled[i])
            lay_lanes(draft, *field, stream);
    for (std::size_t i = 0; i < pieces.size(); ++i)
        if (enabled[i] && happens(pieces[i], stream))
            std::visit([&](const auto& piece) { lay(draft, piece, static_cast<std::uint32_t>(i), stream); }, pieces[i]);
    return true;
}

}  // namespace qv_sim::worldgen

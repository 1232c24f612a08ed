#include "qv_show/rooms/zones/grass_and_litter.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "brenic_api/mesh.hpp"
#include "qv_base/hash.hpp"
#include "qv_show/biomes.hpp"
#include "qv_show/rooms/floor/foot_shade.hpp"
#include "qv_show/rooms/walls/walls.hpp"
#include "qv_show/share.hpp"

namespace qv_show::rooms {

namespace {

using engine::pi;
using engine::Vec2;
using engine::Vec3;
using engine::Vec4;
using engine::asset::Mesh;
using qv_sim::arena::Arena;
using qv_sim::arena::Piece;
using qv_sim::geom::Footprint;

constexpr float blade_width = 0.08f;

// A random value from 0 to 1 that depends only on a zone and a key.
float random(std::uint32_t zone, std::uint32_t key) {
    return random_share((std::uint64_t{zone} << 32) + key + qv_base::splitmix_step);
}

class Dresser {
  public:
    Dresser(const Arena& arena, qv_cube::Room room, const Patches& on, Mesh& mesh)
        : pieces_(arena.layouts[room].pieces),
          thresholds_(thresholds(arena, room)),
          on_(on),
          mesh_(mesh),
          up_(on.up()) {}

    // Grass in tufts that spread from their middle. Each blade is folded, so that it isn't hair-thin from any side, and
    // darker at the foot. Towards the rim blades are fewer and shorter, and none grows through a thing.
    void blades(std::size_t number) const {
        constexpr float thins = 0.5f, sways = 0.12f, leans = 0.28f;
        const std::vector<Piece> around = pieces_around(on_.all[number]);
        scatter(number, [&](Vec2 at, float height, float turn, std::uint32_t key) {
            const Vec2 out = at - tuft_near(at);
            at = at - out * 0.4f;
            if (std::ranges::any_of(thresholds_, [&](const Footprint& gate) { return contains(gate, at); })) return;
            const float tone = 0.75f + 0.5f * random(on_.all[number].seed ^ 0x51DE, key);
            const float grown = to_rim(number, at, thins) / thins;
            if (random(on_.all[number].seed ^ 0x7A11, key) > 0.3f + grown) return;
            height *= 0.5f + 0.5f * grown;
            const Vec2 along{std::cos(turn * pi), std::sin(turn * pi)}, half = along * (blade_width / 2);
            const Vec2 aside{-half.y, half.x};
            const Vec2 top = at + along * std::copysign(leans * height, dot(along, out));
            const auto meets = [&](const Piece& piece) {
                const float away = nearest(piece.solid, {at.x, at.y, 0}, {top.x, top.y, height}).distance;
                return away < sways + roots_of(piece);
            };
            if (std::ranges::any_of(around, meets)) return;
            const Vec4 foot{0.35f * tone, 0.4f * tone, 0.3f * tone, 1}, tip{1.15f * tone, tone, 0.6f * tone, 1};
            const auto add = [&](Vec2 place, float up, Vec2 way, const Vec4& colour) {
                const Vec3 normal = on_.direction({way.x, way.y, 1.5f * blade_width});
                return brenic_api::add_vertex(mesh_, on_.point(place, up), normal, colour);
            };
            const auto a = add(at - half, 0, aside - half, foot), b = add(at + aside, 0, aside, foot);
            const auto c = add(at + half, 0, aside + half, foot), d = add(top, height, aside, tip);
            brenic_api::add_triangle(mesh_, a, b, d);
            brenic_api::add_triangle(mesh_, b, c, d);
        });
    }

    // Puffs of mist, densest away from the rim. Each fades out towards the nearest thing, and is too small to touch
    // any other.
    void mist(std::size_t number) const {
        constexpr std::array<Vec2, 4> corners{{{-1, -1}, {1, -1}, {1, 1}, {-1, 1}}};
        constexpr float seen = 0.75f;  // of its radius
        const std::vector<Piece> around = pieces_around(on_.all[number], 2 * on_.look.most);
        scatter(number, [&](Vec2 at, float radius, float rise, std::uint32_t) {
            const float height = 0.15f + 0.45f * rise;
            qv_sim::geom::Nearest next{.distance = 2 * radius, .away = {0, 0, 1}};
            for (const Piece& piece : around) {
                auto other = nearest(piece.solid, {at.x, at.y, height});
                if (other.distance < next.distance) std::swap(next, other);
                radius = std::min(radius, other.distance / seen);
            }
            if (radius <= 0) return;
            const float tone = 0.7f + 0.45f * rise;  // light comes from above
            const float thick = 0.25f + 0.75f * to_rim(number, at, radius) / radius;
            std::array<std::uint32_t, 4> puff{};
            for (std::size_t i = 0; i < corners.size(); ++i) {
                puff[i] = brenic_api::add_vertex(mesh_, on_.point(at, height), up_, Vec4{tone, tone, tone, thick});
                mesh_.tangents.push_back(engine::with_w(on_.direction(next.away), 1));
                mesh_.uv0.push_back(corners[i] * radius);
                mesh_.uv1.push_back({next.distance, 0});
            }
            mesh_.indices.insert(mesh_.indices.end(), {puff[0], puff[1], puff[2], puff[0], puff[2], puff[3]});
        });
    }

    // Wires along the longer side of a track.
    void lines(std::size_t number) const {
        constexpr float apart = 0.17f, margin = 0.16f, ends = 0.2f, half = 0.018f;
        const auto [low, high] = box_of(on_.all[number].outline);
        const Vec2 size = high - low;
        const bool along_u = size.x >= size.y;
        const float wide = along_u ? size.y : size.x, longer = along_u ? size.x : size.y;
        if (longer <= 2 * ends || wide < 2 * margin) return;
        const int count = static_cast<int>((wide - 2 * margin) / apart) + 1;
        const float start = (wide - static_cast<float>(count - 1) * apart) / 2;
        for (int i = 0; i < count; ++i) {
            const float across = start + static_cast<float>(i) * apart;
            Vec2 from{ends, across - half}, to{longer - ends, across + half};
            if (!along_u) from = {from.y, from.x}, to = {to.y, to.x};
            from = low + from;
            to = low + to;
            on_.lay(mesh_, number, {from, {to.x, from.y}, to, {from.x, to.y}}, on_.look.lift + 0.006f);
        }
    }

    // Plates with seams between them, none along the shore.
    void crust(const Shore& shore, float side) const {
        constexpr float size = 1.05f;
        const auto inside = [&](Vec2 at) { return shore.metres_into_cap(at) + shore_margin; };
        const std::uint32_t seed = on_.all.front().seed;
        const auto middle = [&](int column, int row) {
            const auto key = static_cast<std::uint32_t>(256 * column + 2 * row);
            return Vec2{static_cast<float>(column) + 0.7f * random(seed, key),
                        static_cast<float>(row) + 0.7f * random(seed, key + 1)} *
                   size;
        };
        const int count = static_cast<int>(side / size) + 1;
        for (int i = 0; i < count * count; ++i) {
            const int column = i / count, row = i % count;
            const Vec2 own = middle(column, row), reach{2 * size, 2 * size};
            if (inside(own) < -size) continue;
            const float chance = random(seed, static_cast<std::uint32_t>(99 * column + row));
            Outline plate{own - reach, own + Vec2{reach.x, -reach.y}, own + reach, own + Vec2{-reach.x, reach.y}};
            for (int k = 0; k < 25; ++k) {
                const Vec2 way = middle(column + k / 5 - 2, row + k % 5 - 2) - own;
                const float far = length(way);
                if (far > 0) plate = clip_beyond(plate, own, way * (1 / far), far / 2 - 0.04f - 0.1f * chance);
            }
            // Its corners are pulled towards its deepest point, away from the shore. A narrow pool has a narrow shore.
            Vec2 heart = own;
            for (const Vec2 at : plate)
                if (const Vec2 inner = own + (at - own) * 0.7f; inside(inner) > inside(heart)) heart = inner;
            const float margin = std::min(0.18f, 0.25f * inside(heart));
            if (margin < 0.05f) continue;
            Outline edge;
            for (std::size_t k = 0; k < plate.size(); ++k) {
                const Vec2 from = plate[k], way = plate[(k + 1) % plate.size()] - from;
                const bool inland = inside(from + way * 0.5f) > size;
                const int steps = inland ? 1 : 1 + static_cast<int>(length(way) / 0.5f);
                for (int j = 0; j < steps; ++j) {
                    edge.push_back(from + way * (static_cast<float>(j) / static_cast<float>(steps)));
                    while (inside(edge.back()) < margin) edge.back() = edge.back() + (heart - edge.back()) * 0.1f;
                }
            }
            // Red hot where it melts.
            const float tone = 0.75f + 0.5f * chance, height = on_.look.lift + 0.008f;
            const Vec4 cool{tone, tone, tone, 1}, hot{16 * tone, 9 * tone, 2 * tone, 1};
            const auto first = static_cast<std::uint32_t>(mesh_.positions.size());
            const auto count_of = static_cast<std::uint32_t>(edge.size());
            for (const Vec2 at : edge) {
                brenic_api::add_vertex(mesh_, on_.point(heart + (at - heart) * 0.8f, height), up_, cool);
                brenic_api::add_vertex(mesh_, on_.point(at, height), up_, hot);
            }
            for (std::uint32_t k = 0; k < count_of; ++k) {
                const std::uint32_t a = first + 2 * k, b = first + 2 * ((k + 1) % count_of);
                if (k > 0 && k + 1 < count_of) brenic_api::add_triangle(mesh_, first, a, b);
                brenic_api::add_triangle(mesh_, a, a + 1, b + 1);
                brenic_api::add_triangle(mesh_, a, b + 1, b);
            }
        }
    }

    // Foam that floats on water.
    void foam(std::size_t number, const Shore& shore) const {
        constexpr float margin = 0.2f;
        const Patch& patch = on_.all[number];
        scatter(number, [&](Vec2 at, float size, float turn, std::uint32_t key) {
            size = std::min(size, 0.8f * (shore.metres_into_cap(at) - margin));
            if (size < 0.1f) return;
            std::vector<Vec3> corners;
            for (std::uint32_t i = 0; i < 7; ++i) {
                const float angle = 2 * pi * (turn + (static_cast<float>(i) + 0.6f * random(key, i)) / 7);
                const Vec2 way{std::cos(angle), 0.24f * std::sin(angle)};
                const Vec2 corner = at + way * (size * (0.7f + 0.5f * random(key + 1, i)));
                if (shore.metres_into_cap(corner) < margin) return;
                corners.push_back(on_.point(corner, on_.look.lift + 0.008f));
            }
            const float tone = 0.75f + 0.5f * random(patch.seed, key + 2);
            brenic_api::add_polygon(mesh_, corners, up_, Vec4{tone, tone, tone, 1});
        });
    }

    // Pebbles, and now and then a twig.
    void litter(std::size_t number) const {
        constexpr std::array<Vec3, 2> pebbles{{{0.62f, 0.56f, 0.5f}, {0.47f, 0.45f, 0.42f}}};
        const std::uint32_t seed = on_.all[number].seed ^ 0x51DE5EED;
        scatter(number, [&](Vec2 at, float size, float turn, std::uint32_t key) {
            const float bright = 0.8f + 0.4f * random(seed, 32 * key);
            const bool twig = random(seed, 32 * key + 1) < 0.2f;
            const Vec3 colour = twig ? Vec3{0.4f, 0.28f, 0.18f} : pebbles[random(seed, 32 * key + 5) < 0.5f];
            const float along = twig ? size * 2.5f : size, across = twig ? 0.02f : size * 0.75f;
            const Vec2 x = Vec2{std::cos(2 * pi * turn), std::sin(2 * pi * turn)};
            std::vector<Vec3> corners;
            for (int i = 0; i < 6; ++i) {
                const float angle = static_cast<float>(i) * pi / 3;
                const Vec2 from = x * (along * std::cos(angle)) + Vec2{-x.y, x.x} * (across * std::sin(angle));
                corners.push_back(on_.point(at + from, on_.look.lift + 0.008f));
            }
            brenic_api::add_polygon(mesh_, corners, up_, engine::with_w(linear(colour) * bright, 1));
        });
    }

  private:
    bool in_another(std::size_t number, Vec2 at, std::size_t count) const {
        for (std::size_t i = 0; i < count; ++i)
            if (i != number && inside(on_.all[i].outline, at)) return true;
        return false;
    }

    // What stands in a patch or close to it.
    std::vector<Piece> pieces_around(const Patch& patch, float close = 1) const {
        std::vector<Piece> around;
        std::ranges::copy_if(pieces_, std::back_inserter(around), [&](const Piece& piece) {
            return gap(footprint(piece.solid), Footprint(box_of(patch.outline))) < close;
        });
        return around;
    }

    // Visits random points, as many per square metre as the look asks for, except those inside an earlier patch.
    template <class Visit>
    void scatter(std::size_t number, Visit&& visit) const {
        const Patch& patch = on_.all[number];
        const auto [low, high] = box_of(patch.outline);
        const auto count =
            static_cast<std::uint32_t>(std::lround(std::max(on_.look.density * area_of(patch.outline), 0.0f)));
        for (std::uint32_t i = 0, found = 0; i < 8 * count && found < count; ++i) {
            const Vec2 at{low.x + random(patch.seed, 4 * i) * (high.x - low.x),
                          low.y + random(patch.seed, 4 * i + 1) * (high.y - low.y)};
            if (!inside(patch.outline, at)) continue;
            ++found;
            if (in_another(number, at, number)) continue;
            visit(at, on_.look.least + random(patch.seed, 4 * i + 2) * (on_.look.most - on_.look.least),
                  random(patch.seed, 4 * i + 3), 4 * i);
        }
    }

    // To the edge of a patch; `most` if that is farther.
    float to_rim(std::size_t number, Vec2 at, float most) const {
        const Outline& outline = on_.all[number].outline;
        for (std::size_t i = 0; i < outline.size(); ++i) {
            const Vec2 a = outline[i], b = outline[(i + 1) % outline.size()];
            most = std::min(most, side_of(a, b, at) / length(b - a));
        }
        return most;
    }

    // The middle of the tuft that grows there.
    static Vec2 tuft_near(Vec2 at) {
        constexpr float apart = 0.6f;
        const float column = std::floor(at.x / apart), row = std::floor(at.y / apart);
        const auto key = static_cast<std::uint32_t>(64 * column + row);
        return Vec2{column + 0.2f + 0.6f * random(1, key), row + 0.2f + 0.6f * random(2, key)} * apart;
    }

    const std::vector<Piece>& pieces_;
    const std::vector<qv_sim::geom::Rect> thresholds_;
    const Patches& on_;
    Mesh& mesh_;
    Vec3 up_;
};

}  // namespace

void dress(const Arena& arena, qv_cube::Room room, const Patches& patches, std::size_t first, Mesh& mesh) {
    const Dresser dresser(arena, room, patches, mesh);
    for (std::size_t i = first; i < patches.all.size(); ++i) {
        if (patches.look.dressing == ZoneLook::Dressing::blades) dresser.blades(i);
        if (patches.look.dressing == ZoneLook::Dressing::mist) dresser.mist(i);
        if (patches.look.dressing == ZoneLook::Dressing::litter) dresser.litter(i);
        if (patches.look.dressing == ZoneLook::Dressing::lines) dresser.lines(i);
    }
}

void cover(const Arena& arena, qv_cube::Room room, const Patches& patches, const Shore& shore, Mesh& mesh) {
    const Dresser dresser(arena, room, patches, mesh);
    if (patches.look.dressing == ZoneLook::Dressing::crust) dresser.crust(shore, arena.shape.room_size);
    if (patches.look.dressing == ZoneLook::Dressing::foam)
        for (std::size_t i = 0; i < patches.all.size(); ++i) dresser.foam(i, shore);
}

}  // namespace qv_show::rooms

#include "qv_show/rooms/zones.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <vector>

#include "brenic_api/mesh.hpp"
#include "qv_base/hash.hpp"
#include "qv_show/biomes.hpp"
#include "qv_show/rooms/convex.hpp"
#include "qv_show/rooms/floor.hpp"
#include "qv_show/rooms/foot_shade.hpp"
#include "qv_show/rooms/lake.hpp"
#include "qv_show/rooms/noise.hpp"
#include "qv_show/rooms/squares.hpp"
#include "qv_show/rooms/walls.hpp"
#include "qv_show/share.hpp"

namespace qv_show::rooms {

namespace {

using engine::pi;
using engine::Vec2;
using engine::Vec3;
using engine::Vec4;
using qv_sim::arena::Arena;
using qv_sim::arena::Piece;
using qv_sim::geom::Footprint;
using qv_sim::map::RoomFrame;

constexpr float blade_width = 0.08f;

// Draws that follow from a zone and a number alone.
float drawn(std::uint32_t zone, std::uint32_t key) {
    return share_of((std::uint64_t{zone} << 32) + key + qv_base::splitmix_step);
}

float side_of(Vec2 a, Vec2 b, Vec2 p) { return (b.x - a.x) * (p.y - a.y) - (b.y - a.y) * (p.x - a.x); }

bool inside(const Outline& outline, Vec2 p, float slack = -1e-4f) {
    for (std::size_t i = 0; i < outline.size(); ++i)
        if (side_of(outline[i], outline[(i + 1) % outline.size()], p) < slack) return false;
    return !outline.empty();
}

Outline cut_to(const Outline& outline, float side) {
    Outline out;
    for (const Vec2 p : outline) {
        const Vec2 kept{std::clamp(p.x, 0.0f, side), std::clamp(p.y, 0.0f, side)};
        if (out.empty() || (length(kept - out.back()) > 1e-4f && length(kept - out.front()) > 1e-4f))
            out.push_back(kept);
    }
    return out;
}

Outline outline_of(const Footprint& shape, float side, int corners = 48) {
    if (const auto* rect = std::get_if<qv_sim::geom::Rect>(&shape))
        return cut_to({rect->min, {rect->max.x, rect->min.y}, rect->max, {rect->min.x, rect->max.y}}, side);
    const auto& disc = std::get<qv_sim::geom::Disc>(shape);
    Outline out;
    for (int i = 0; i < corners; ++i) {
        const float angle = 2 * pi * static_cast<float>(i) / static_cast<float>(corners);
        out.push_back(disc.center + Vec2{std::cos(angle), std::sin(angle)} * disc.radius);
    }
    return cut_to(out, side);
}

// What of it lies less than `far` metres from a point in one direction.
Outline cut_at(const Outline& outline, Vec2 from, Vec2 way, float far) {
    return cut_off(outline, [&](Vec2 at) { return far - dot(at - from, way); });
}

float area_of(const Outline& outline) {
    float area = 0;
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const Vec2 a = outline[i], b = outline[(i + 1) % outline.size()];
        area += (a.x * b.y - b.x * a.y) / 2;
    }
    return area;
}

// What is left of a shape when another one lies on it.
std::vector<Outline> without(Outline shape, const Outline& other) {
    std::vector<Outline> left;
    const auto keep = [&](Outline part) {
        if (area_of(part) > 1e-4f) left.push_back(std::move(part));
    };
    const Outline whole = shape;
    for (std::size_t i = 0; i < other.size(); ++i) {
        const auto within = [&](Vec2 at) { return side_of(other[i], other[(i + 1) % other.size()], at); };
        keep(cut_off(shape, [&](Vec2 at) { return -within(at); }));
        shape = cut_off(shape, within);
    }
    return area_of(shape) > 1e-4f ? left : std::vector<Outline>{whole};
}

qv_sim::geom::Rect box_of(const Outline& outline) {
    qv_sim::geom::Rect box{outline.front(), outline.front()};
    for (const Vec2 at : outline) {
        box.min = {std::min(box.min.x, at.x), std::min(box.min.y, at.y)};
        box.max = {std::max(box.max.x, at.x), std::max(box.max.y, at.y)};
    }
    return box;
}

struct Patch {
    Outline outline;
    std::uint32_t seed = 0;
};

// Lays pieces that share their corners, which `add` brings to the mesh. A square is cut the way in which its tone
// changes least, or the shore would look like a comb.
auto joined(Mesh& mesh, auto add) {
    return [&mesh, add, known = std::map<std::array<long, 2>, std::uint32_t>{}](const Outline& piece) mutable {
        std::vector<std::uint32_t> corners;
        for (const Vec2 at : piece) {
            const auto next = static_cast<std::uint32_t>(mesh.positions.size());
            const auto [corner, is_new] = known.try_emplace({std::lround(at.x * 1000), std::lround(at.y * 1000)}, next);
            if (is_new) add(at);
            corners.push_back(corner->second);
        }
        const auto change = [&](std::size_t a, std::size_t b) {
            const Vec4 &one = mesh.colours[corners[a]], &other = mesh.colours[corners[b]];
            return std::abs(one.x - other.x) + std::abs(one.w - other.w);
        };
        if (corners.size() == 4 && change(1, 3) < change(0, 2)) std::ranges::rotate(corners, corners.begin() + 1);
        for (std::size_t i = 1; i + 1 < corners.size(); ++i)
            brenic_api::add_triangle(mesh, corners[0], corners[i], corners[i + 1]);
    };
}

class Painter {
  public:
    Painter(const Arena& arena, qv_cube::Room room, const ZoneLook& look, const std::vector<Patch>& patches,
            ZoneMeshes& meshes)
        : frame_(arena.frames[room]),
          pieces_(arena.layouts[room].pieces),
          thresholds_(thresholds(arena, room)),
          look_(look),
          patches_(patches),
          meshes_(meshes),
          up_(direction({0, 0, 1})) {}

    // Its rim lies lower, and ends below the cap.
    void flood(const Lake& lake, float side) const {
        constexpr float hidden = 0.5f;
        const bool is_water = look_.dressing == ZoneLook::Dressing::foam;
        const float more = is_water || look_.dressing == ZoneLook::Dressing::crust ? beyond_shore : 0.02f;
        const auto in_cap = [&](Vec2 at) { return lake.in_cap(at) + more; };
        const auto size = look_.is_well ? Squares::Size::fine : Squares::Size::usual;
        const auto add_to_cap = [&](Vec2 at) {
            const Vec3 tone = is_water        ? water_at(lake.in_cap(at))
                              : look_.is_well ? darkness_at(at, lake.in_cap(at))
                                              : Vec3{1, 1, 1};
            brenic_api::add_vertex(meshes_.cap, point(at, look_.lift), up_, engine::with_w(tone, 1));
        };
        const auto changes = [&](Vec2 at) {
            constexpr float near_shore = 1.3f, near_things = 0.9f;
            return is_water && (lake.in_cap(at) < near_shore || std::ranges::any_of(pieces_, [&](const Piece& piece) {
                                    return gap(footprint(piece.solid), at) < near_things;
                                }));
        };
        Squares(side, in_cap, size).lay(joined(meshes_.cap, add_to_cap), changes);
        const auto in_band = [&](Vec2 at) { return std::min(lake.in_rim(at), hidden - lake.in_cap(at)); };
        const bool is_gravel = look_.dressing == ZoneLook::Dressing::litter;
        // One sees the feet of things through it, so it lies as low as it can. Gravel runs out over the moss.
        const float height = look_.lift + (is_gravel ? 0.002f : -0.002f);
        const auto add_to_rim = [&](Vec2 at) {
            brenic_api::add_vertex(meshes_.rim, point(at, height), up_, Vec4{1, 1, 1, lake.soaked(at)});
        };
        Squares(side, in_band, Squares::Size::fine).lay(joined(meshes_.rim, add_to_rim));
        if (look_.dressing == ZoneLook::Dressing::crust) crust(lake, side);
        if (is_water)
            for (std::size_t i = 0; i < patches_.size(); ++i) foam(i, lake);
    }

    void paint(std::size_t number) const {
        switch (look_.dressing) {
            case ZoneLook::Dressing::blades: blades(number); return;
            case ZoneLook::Dressing::mist: mist(number); return;
            case ZoneLook::Dressing::litter: litter(number); return;
            case ZoneLook::Dressing::lines: lines(number); break;
            default: break;
        }
        if (look_.rim == 0) lay(meshes_.cap, number, patches_[number].outline, look_.lift);
    }

  private:
    // The shaders of pools draw the shore itself, within straight edges that lie beyond it.
    static constexpr float beyond_shore = 0.1f;

    // Pale over the sand of the shore; small pools have a dark middle, too.
    static Vec3 water_at(float from_shore) {
        const float shallow = 1 - eased(0, 0.3f, from_shore), deep = eased(0, 0.9f, from_shore);
        return Vec3{1 - 0.8f * deep, 1 - 0.65f * deep, 1 - 0.45f * deep} + Vec3{9, 0.3f, 0.15f} * shallow;
    }
    // Its edge glows; further in, one sees a little of the mist that fills it.
    static Vec3 darkness_at(Vec2 at, float from_edge) {
        const float edge = 1 - eased(0, 0.45f, from_edge), mist = cloud({at.x * 1.3f, at.y * 1.3f, 0}, 7);
        const float tone = edge * edge + 0.09f * mist * mist;
        return {tone, tone, tone};
    }

    Vec3 point(Vec2 at, float height) const { return to_block(frame_, Vec3{at.x, at.y, height}); }
    Vec3 direction(Vec3 in_room) const {
        return engine::normalized(to_block(frame_, in_room) - to_block(frame_, Vec3{}));
    }
    bool in_another(std::size_t number, Vec2 at, std::size_t count) const {
        for (std::size_t i = 0; i < count; ++i)
            if (i != number && inside(patches_[i].outline, at)) return true;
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

    // Where patches overlap, one stands in the earliest, so that is the one to be seen.
    void lay(Mesh& mesh, std::size_t number, const Outline& outline, float height) const {
        std::vector<Outline> parts{outline};
        for (std::size_t i = 0; i < number; ++i) {
            std::vector<Outline> left;
            for (const Outline& part : parts)
                std::ranges::move(without(part, patches_[i].outline), back_inserter(left));
            parts = std::move(left);
        }
        for (const Outline& part : parts) {
            std::vector<Vec3> corners;
            for (const Vec2 at : part) corners.push_back(point(at, height));
            brenic_api::add_polygon(mesh, corners, up_);
        }
    }

    // So many points a square metre, where no earlier patch has them.
    template <class Visit>
    void scatter(std::size_t number, Visit&& visit) const {
        const Patch& patch = patches_[number];
        const auto [low, high] = box_of(patch.outline);
        const auto count =
            static_cast<std::uint32_t>(std::lround(std::max(look_.density * area_of(patch.outline), 0.0f)));
        for (std::uint32_t i = 0, found = 0; i < 8 * count && found < count; ++i) {
            const Vec2 at{low.x + drawn(patch.seed, 4 * i) * (high.x - low.x),
                          low.y + drawn(patch.seed, 4 * i + 1) * (high.y - low.y)};
            if (!inside(patch.outline, at)) continue;
            ++found;
            if (in_another(number, at, number)) continue;
            visit(at, look_.least + drawn(patch.seed, 4 * i + 2) * (look_.most - look_.least),
                  drawn(patch.seed, 4 * i + 3), 4 * i);
        }
    }

    // To the edge of a patch; `most` if that is farther.
    float to_rim(std::size_t number, Vec2 at, float most) const {
        const Outline& outline = patches_[number].outline;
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
        return Vec2{column + 0.2f + 0.6f * drawn(1, key), row + 0.2f + 0.6f * drawn(2, key)} * apart;
    }

    // In tufts that spread from their middle, each folded, so that no side of it is a mere hair; darker at the foot.
    // Towards the rim they are fewer and shorter, and none grows through what stands there.
    void blades(std::size_t number) const {
        constexpr float thins = 0.5f, sways = 0.12f, leans = 0.28f;
        const std::vector<Piece> around = pieces_around(patches_[number]);
        scatter(number, [&](Vec2 at, float height, float turn, std::uint32_t key) {
            const Vec2 out = at - tuft_near(at);
            at = at - out * 0.4f;
            if (std::ranges::any_of(thresholds_, [&](const Footprint& gate) { return contains(gate, at); })) return;
            const float tone = 0.75f + 0.5f * drawn(patches_[number].seed ^ 0x51DE, key);
            const float grown = to_rim(number, at, thins) / thins;
            if (drawn(patches_[number].seed ^ 0x7A11, key) > 0.3f + grown) return;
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
                const Vec3 normal = direction({way.x, way.y, 1.5f * blade_width});
                return brenic_api::add_vertex(meshes_.dressing, point(place, up), normal, colour);
            };
            const auto a = add(at - half, 0, aside - half, foot), b = add(at + aside, 0, aside, foot);
            const auto c = add(at + half, 0, aside + half, foot), d = add(top, height, aside, tip);
            brenic_api::add_triangle(meshes_.dressing, a, b, d);
            brenic_api::add_triangle(meshes_.dressing, b, c, d);
        });
    }

    // Puffs, thickest over the ground. Each thins out before the thing next to it, and ends before all others.
    void mist(std::size_t number) const {
        constexpr std::array<Vec2, 4> corners{{{-1, -1}, {1, -1}, {1, 1}, {-1, 1}}};
        constexpr float seen = 0.75f;  // of its radius
        const std::vector<Piece> around = pieces_around(patches_[number], 2 * look_.most);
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
                puff[i] =
                    brenic_api::add_vertex(meshes_.dressing, point(at, height), up_, Vec4{tone, tone, tone, thick});
                meshes_.dressing.tangents.push_back(engine::with_w(direction(next.away), 1));
                meshes_.dressing.uv0.push_back(corners[i] * radius);
                meshes_.dressing.uv1.push_back({next.distance, 0});
            }
            meshes_.dressing.indices.insert(meshes_.dressing.indices.end(),
                                            {puff[0], puff[1], puff[2], puff[0], puff[2], puff[3]});
        });
    }

    // Wires along the longer side of a track.
    void lines(std::size_t number) const {
        constexpr float apart = 0.17f, margin = 0.16f, ends = 0.2f, half = 0.018f;
        const auto [low, high] = box_of(patches_[number].outline);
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
            lay(meshes_.dressing, number, {from, {to.x, from.y}, to, {from.x, to.y}}, look_.lift + 0.006f);
        }
    }

    // Plates with seams between them, none along the shore.
    void crust(const Lake& lake, float side) const {
        constexpr float size = 1.05f;
        const auto inside = [&](Vec2 at) { return lake.in_cap(at) + beyond_shore; };
        const std::uint32_t seed = patches_.front().seed;
        const auto middle = [&](int column, int row) {
            const auto key = static_cast<std::uint32_t>(256 * column + 2 * row);
            return Vec2{static_cast<float>(column) + 0.7f * drawn(seed, key),
                        static_cast<float>(row) + 0.7f * drawn(seed, key + 1)} *
                   size;
        };
        const int count = static_cast<int>(side / size) + 1;
        for (int i = 0; i < count * count; ++i) {
            const int column = i / count, row = i % count;
            const Vec2 own = middle(column, row), reach{2 * size, 2 * size};
            if (inside(own) < -size) continue;
            const float chance = drawn(seed, static_cast<std::uint32_t>(99 * column + row));
            Outline plate{own - reach, own + Vec2{reach.x, -reach.y}, own + reach, own + Vec2{-reach.x, reach.y}};
            for (int k = 0; k < 25; ++k) {
                const Vec2 way = middle(column + k / 5 - 2, row + k % 5 - 2) - own;
                const float far = length(way);
                if (far > 0) plate = cut_at(plate, own, way * (1 / far), far / 2 - 0.04f - 0.1f * chance);
            }
            // It grows from where it lies deepest. A narrow pool has a narrow shore.
            Vec2 heart = own;
            for (const Vec2 at : plate)
                if (const Vec2 inner = own + (at - own) * 0.7f; inside(inner) > inside(heart)) heart = inner;
            const float shore = std::min(0.18f, 0.25f * inside(heart));
            if (shore < 0.05f) continue;
            Outline edge;
            for (std::size_t k = 0; k < plate.size(); ++k) {
                const Vec2 from = plate[k], way = plate[(k + 1) % plate.size()] - from;
                const bool inland = inside(from + way * 0.5f) > size;
                const int steps = inland ? 1 : 1 + static_cast<int>(length(way) / 0.5f);
                for (int j = 0; j < steps; ++j) {
                    edge.push_back(from + way * (static_cast<float>(j) / static_cast<float>(steps)));
                    while (inside(edge.back()) < shore) edge.back() = edge.back() + (heart - edge.back()) * 0.1f;
                }
            }
            // Red hot where it melts.
            const float tone = 0.75f + 0.5f * chance, height = look_.lift + 0.008f;
            const Vec4 cool{tone, tone, tone, 1}, hot{16 * tone, 9 * tone, 2 * tone, 1};
            const auto first = static_cast<std::uint32_t>(meshes_.dressing.positions.size());
            const auto count_of = static_cast<std::uint32_t>(edge.size());
            for (const Vec2 at : edge) {
                brenic_api::add_vertex(meshes_.dressing, point(heart + (at - heart) * 0.8f, height), up_, cool);
                brenic_api::add_vertex(meshes_.dressing, point(at, height), up_, hot);
            }
            for (std::uint32_t k = 0; k < count_of; ++k) {
                const std::uint32_t a = first + 2 * k, b = first + 2 * ((k + 1) % count_of);
                if (k > 0 && k + 1 < count_of) brenic_api::add_triangle(meshes_.dressing, first, a, b);
                brenic_api::add_triangle(meshes_.dressing, a, a + 1, b + 1);
                brenic_api::add_triangle(meshes_.dressing, a, b + 1, b);
            }
        }
    }

    // It drifts on water.
    void foam(std::size_t number, const Lake& lake) const {
        constexpr float shore = 0.2f;
        const Patch& patch = patches_[number];
        scatter(number, [&](Vec2 at, float size, float turn, std::uint32_t key) {
            size = std::min(size, 0.8f * (lake.in_cap(at) - shore));
            if (size < 0.1f) return;
            std::vector<Vec3> corners;
            for (std::uint32_t i = 0; i < 7; ++i) {
                const float angle = 2 * pi * (turn + (static_cast<float>(i) + 0.6f * drawn(key, i)) / 7);
                const Vec2 way{std::cos(angle), 0.24f * std::sin(angle)};
                const Vec2 corner = at + way * (size * (0.7f + 0.5f * drawn(key + 1, i)));
                if (lake.in_cap(corner) < shore) return;
                corners.push_back(point(corner, look_.lift + 0.008f));
            }
            const float tone = 0.75f + 0.5f * drawn(patch.seed, key + 2);
            brenic_api::add_polygon(meshes_.dressing, corners, up_, Vec4{tone, tone, tone, 1});
        });
    }

    // Pebbles, and now and then a twig.
    void litter(std::size_t number) const {
        constexpr std::array<Vec3, 2> pebbles{{{0.62f, 0.56f, 0.5f}, {0.47f, 0.45f, 0.42f}}};
        const std::uint32_t seed = patches_[number].seed ^ 0x51DE5EED;
        scatter(number, [&](Vec2 at, float size, float turn, std::uint32_t key) {
            const float bright = 0.8f + 0.4f * drawn(seed, 32 * key);
            const bool twig = drawn(seed, 32 * key + 1) < 0.2f;
            const Vec3 colour = twig ? Vec3{0.4f, 0.28f, 0.18f} : pebbles[drawn(seed, 32 * key + 5) < 0.5f];
            const float along = twig ? size * 2.5f : size, across = twig ? 0.02f : size * 0.75f;
            const Vec2 x = Vec2{std::cos(2 * pi * turn), std::sin(2 * pi * turn)};
            std::vector<Vec3> corners;
            for (int i = 0; i < 6; ++i) {
                const float angle = static_cast<float>(i) * pi / 3;
                const Vec2 from = x * (along * std::cos(angle)) + Vec2{-x.y, x.x} * (across * std::sin(angle));
                corners.push_back(point(at + from, look_.lift + 0.008f));
            }
            brenic_api::add_polygon(meshes_.dressing, corners, up_, engine::with_w(linear(colour) * bright, 1));
        });
    }

    const RoomFrame& frame_;
    const std::vector<Piece>& pieces_;
    const std::vector<qv_sim::geom::Rect> thresholds_;
    const ZoneLook& look_;
    const std::vector<Patch>& patches_;
    ZoneMeshes& meshes_;
    Vec3 up_;
};

// Tracks that follow each other end in one line.
Footprint in_line(const Footprint& track, const std::vector<qv_sim::arena::Zone>& zones) {
    constexpr float close = 0.3f;  // metres
    const auto* own = std::get_if<qv_sim::geom::Rect>(&track);
    if (!own) return track;
    qv_sim::geom::Rect out = *own;
    for (const auto& zone : zones) {
        const auto* other = std::get_if<qv_sim::geom::Rect>(&zone.shape);
        if (!other || zone.kind != ZoneKind::Track) continue;
        for (float Vec2::*axis : {&Vec2::x, &Vec2::y}) {
            if (std::abs(other->min.*axis - own->min.*axis) < close)
                out.min.*axis = std::min(out.min.*axis, other->min.*axis);
            if (std::abs(other->max.*axis - own->max.*axis) < close)
                out.max.*axis = std::max(out.max.*axis, other->max.*axis);
        }
    }
    return out;
}

// What the colour of a patch is multiplied with as one sees it from afar, so many metres inside. Its bank belongs to
// it.
Vec3 tone_from_afar(ZoneKind kind, float inside) {
    const auto from = [&](Vec3 bank, Vec3 middle) { return bank + (middle - bank) * eased(-0.3f, 0.4f, inside); };
    switch (kind) {
        case ZoneKind::Water:
            return from({1.6f, 0.4f, 0.3f}, Vec3{1, 1, 1} - Vec3{0.7f, 0.35f, 0.1f} * eased(0.3f, 2, inside));
        case ZoneKind::Lava: return from({0.2f, 0.08f, 0.2f}, {1, 1, 1});
        // Blades are brighter than the ground below them.
        case ZoneKind::Grass: return from({3.3f, 2.8f, 2.4f}, {2.2f, 1.9f, 1.8f});
        case ZoneKind::DarkWell: return {0.02f, 0.02f, 0.02f};
        default: return {1, 1, 1};
    }
}

}  // namespace

ZoneMeshes zone_meshes(const Arena& arena, qv_cube::Room room, ZoneKind kind, std::optional<std::size_t> only) {
    const ZoneLook& look = zone_look(kind);
    const auto base = static_cast<std::uint32_t>(std::size_t{room} * 8 + static_cast<std::size_t>(kind));
    std::vector<Patch> patches;
    std::size_t first = 0;
    const auto& zones = arena.layouts[room].zones;
    for (std::size_t i = 0; i < (only ? *only + 1 : zones.size()); ++i) {
        if (only == i) first = patches.size();
        if (zones[i].kind != kind) continue;
        const Footprint shape = kind == ZoneKind::Track ? in_line(zones[i].shape, zones) : zones[i].shape;
        Outline outline = outline_of(shape, arena.shape.room_size);
        if (outline.size() > 2)
            patches.push_back({std::move(outline), base * 1009 + static_cast<std::uint32_t>(patches.size())});
    }
    ZoneMeshes meshes;
    Painter painter(arena, room, look, patches, meshes);
    for (std::size_t i = first; i < patches.size(); ++i) painter.paint(i);
    if (look.rim > 0 && !patches.empty()) painter.flood(Lake(arena, room, kind), arena.shape.room_size);
    if (kind == ZoneKind::Clearing)
        for (Mesh* mesh : {&meshes.cap, &meshes.rim}) lay_picture(*mesh, arena.shape, arena.frames[room]);
    for (Mesh* mesh : {&meshes.cap, &meshes.rim, &meshes.dressing})
        if (!mesh->positions.empty()) *mesh = brenic_api::finished(std::move(*mesh));
    if (look.dressing == ZoneLook::Dressing::mist) {  // its puffs are larger than what they are made of
        const Vec3 more{look.most, look.most, look.most};
        meshes.dressing.bounds = {meshes.dressing.bounds.low - more, meshes.dressing.bounds.high + more};
    }
    return meshes;
}

Mesh coarse_zones(const Arena& arena, qv_cube::Room room, ZoneKind kind) {
    constexpr int corners = 8;
    constexpr float height = 0.08f, bank = 0.3f;
    const RoomFrame& frame = arena.frames[room];
    const float side = arena.shape.room_size;
    const Vec3 up = engine::normalized(to_block(frame, Vec3{0, 0, 1}) - to_block(frame, Vec3{}));
    Mesh mesh;
    const auto lay = [&](const Outline& outline, auto&& inside) {
        const auto first = static_cast<std::uint32_t>(mesh.positions.size());
        for (const Vec2 at : outline)
            brenic_api::add_vertex(mesh, to_block(frame, Vec3{at.x, at.y, height}), up,
                                   engine::with_w(tone_from_afar(kind, inside(at)), 1));
        for (std::uint32_t i = 2; i < outline.size(); ++i)
            brenic_api::add_triangle(mesh, first, first + i - 1, first + i);
    };
    const auto& zones = arena.layouts[room].zones;
    if (std::ranges::find(zones, kind, &qv_sim::arena::Zone::kind) == zones.end()) return mesh;
    if (kind == ZoneKind::Track || kind == ZoneKind::Tile) {
        for (const auto& zone : zones)
            if (zone.kind == kind) lay(outline_of(zone.shape, side, corners), [](Vec2) { return 1.0f; });
    } else {
        const Lake lake(arena, room, kind);
        const auto inside = [&](Vec2 at) { return lake.in_cap(at); };
        Squares(
            side, [&](Vec2 at) { return inside(at) + bank; }, Squares::Size::coarse)
            .lay([&](const Outline& part) { lay(part, inside); });
    }
    return mesh;
}

}  // namespace qv_show::rooms

#include "qv_show/rooms/zones/pools.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <vector>

#include "brenic_api/mesh.hpp"
#include "qv_show/rooms/noise.hpp"
#include "qv_show/rooms/zones/squares.hpp"
#include "qv_show/smooth.hpp"

namespace qv_show::rooms {

using engine::Vec2;
using engine::Vec3;
using engine::Vec4;
using engine::asset::Mesh;
using qv_sim::arena::Arena;
using qv_sim::arena::Piece;

namespace {

// Returns a function that adds pieces to the mesh; they share vertices, which `add` creates. A square is split along
// the diagonal where its tone changes less, or the shore would look like a comb.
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

// Pale over the sand of the shore; small pools have a dark middle, too.
Vec3 water_at(float from_shore) {
    const float shallow = 1 - smooth(0, 0.3f, from_shore), deep = smooth(0, 0.9f, from_shore);
    return Vec3{1 - 0.8f * deep, 1 - 0.65f * deep, 1 - 0.45f * deep} + Vec3{9, 0.3f, 0.15f} * shallow;
}
// The edge of a dark well glows; further in, a little of the mist that fills it shows.
Vec3 darkness_at(Vec2 at, float from_edge) {
    const float edge = 1 - smooth(0, 0.45f, from_edge), mist = value_noise({at.x * 1.3f, at.y * 1.3f, 0}, 7);
    const float tone = edge * edge + 0.09f * mist * mist;
    return {tone, tone, tone};
}

}  // namespace

void add_pool_surface(const Arena& arena, qv_cube::Room room, const Patches& patches, const Shore& shore, Mesh& cap) {
    const std::vector<Piece>& pieces = arena.layouts[room].pieces;
    const ZoneLook& look = patches.look;
    const Vec3 up = patches.up();
    const bool is_water = look.dressing == ZoneLook::Dressing::foam;
    const float more = is_water || look.dressing == ZoneLook::Dressing::crust ? shore_margin : 0.02f;
    const auto metres_into_cap = [&](Vec2 at) { return shore.metres_into_cap(at) + more; };
    const auto size = look.is_well ? Squares::Size::fine : Squares::Size::usual;
    const auto add = [&](Vec2 at) {
        const Vec3 tone = is_water       ? water_at(shore.metres_into_cap(at))
                          : look.is_well ? darkness_at(at, shore.metres_into_cap(at))
                                         : Vec3{1, 1, 1};
        brenic_api::add_vertex(cap, patches.point(at, look.lift), up, engine::with_w(tone, 1));
    };
    const auto changes = [&](Vec2 at) {
        constexpr float near_shore = 1.3f, near_things = 0.9f;
        return is_water &&
               (shore.metres_into_cap(at) < near_shore || std::ranges::any_of(pieces, [&](const Piece& piece) {
                    return gap(footprint(piece.solid), at) < near_things;
                }));
    };
    Squares(arena.shape.room_size, metres_into_cap, size).lay(joined(cap, add), changes);
}

void add_shore_band(const Arena& arena, const Patches& patches, const Shore& shore, Mesh& rim) {
    constexpr float hidden = 0.5f;
    const Vec3 up = patches.up();
    const auto in_band = [&](Vec2 at) {
        return std::min(shore.metres_into_rim(at), hidden - shore.metres_into_cap(at));
    };
    const bool is_gravel = patches.look.dressing == ZoneLook::Dressing::litter;
    // It is drawn over the feet of things, so it lies as low as possible. Gravel lies on top of the moss.
    const float height = patches.look.lift + (is_gravel ? 0.002f : -0.002f);
    const auto add = [&](Vec2 at) {
        brenic_api::add_vertex(rim, patches.point(at, height), up, Vec4{1, 1, 1, shore.soaked(at)});
    };
    Squares(arena.shape.room_size, in_band, Squares::Size::fine).lay(joined(rim, add));
}

}  // namespace qv_show::rooms

#include "qv_sim/arena/passage.hpp"

#include <algorithm>
#include <cmath>

#include "qv_sim/geom/turned.hpp"

namespace qv_sim::arena {

using map::RoomSide;

namespace {

// Points from the wall on a side into the room. A fence stands halfway between the two floors.
Vec3 wall_normal(const Site& site, qv_cube::Room room, RoomSide side) {
    const map::RoomFrame& frame = site.arena.frames[room];
    const std::size_t across = map::across(side);
    Vec3 normal;
    normal[frame.axis[across]] = frame.sign[across] * (map::is_far(side) ? -1.0f : 1.0f);
    if (map::is_far(side) && frame.ridge[across]) {
        normal[frame.normal_axis] = frame.normal_sign;
        normal *= 0.70710677f;
    }
    return geom::turned(site.cube.orientations[frame.block], normal);
}

}  // namespace

bool is_veiled(const Site& site, qv_cube::Room room, const qv_cube::Neighbour& neighbour) {
    if (site.veils.axis != neighbour.axis) return false;
    const qv_cube::Cell cell = qv_cube::cell_of(site.cube, site.arena.frames[room].block);
    const int cut = cell[neighbour.axis] + (neighbour.side == qv_cube::Side::pos ? 1 : 0);
    return cut == site.veils.low || cut == site.veils.high;
}

bool is_soft_border(const Arena& arena, qv_cube::Room room, const qv_cube::Neighbour& neighbour) {
    const auto is_soft = [&](qv_cube::Room r) { return arena.layouts[r].biome == config::Biome::Regolith; };
    return is_soft(room) || is_soft(neighbour.room);
}

std::optional<WallContact> find_wall_contact(const Site& site, qv_cube::Room room, Vec3 feet) {
    constexpr float close = 0.05f;
    const Arena& arena = site.arena;
    const float reach = arena.fighter.radius + close;
    const auto wall = nearest_wall(arena.walls, feet, reach);
    if (!wall) return std::nullopt;
    const Vec3 coords = room_coords(site, room, feet);
    for (const RoomSide side : {RoomSide::u_start, RoomSide::v_start, RoomSide::u_end, RoomSide::v_end}) {
        const Vec3 into_room = wall_normal(site, room, side);
        if (dot(wall->normal, into_room) < 0.99f) continue;
        const std::size_t across = map::across(side);
        const float place = map::is_far(side) ? arena.shape.room_size : 0;
        // The post of a gate looks the same way as the wall on another side, but is far from it.
        if (wall->kind == WallKind::Seam && std::abs(coords[across] - place) > reach + wall_half_thickness) continue;
        return WallContact{side, coords[1 - across], wall->distance, into_room};
    }
    return std::nullopt;
}

std::optional<Crossing> crossing_at(const Site& site, qv_cube::Room room, RoomSide side, float along) {
    const Arena& arena = site.arena;
    const auto wall = map::room_walls(arena.shape, arena.config, arena.frames[room])[index(side)];
    if (along > wall.gate_from && along < wall.gate_to) return std::nullopt;

    // How far the feet are from the middle of the wall when the body just clears it.
    const float clear = wall_half_thickness + arena.fighter.radius + 0.02f;
    const float size = arena.shape.room_size, radius = arena.shape.edge_radius;
    float place = map::is_far(side) ? size - clear : clear;
    if (wall.border == qv_cube::Border::ridge) {
        const float sine = clear / radius;
        if (!(sine < 1)) return std::nullopt;  // the edge is too sharp to stand beside the fence
        place = size + radius * (std::sqrt(1 - sine * sine) - sine) * 0.70710677f;
    }
    Crossing crossing;
    crossing.near = floor_point(site, room, map::across(side) == 0 ? Vec2{place, along} : Vec2{along, place});
    crossing.into_room = wall_normal(site, room, side);
    crossing.far = crossing.near - crossing.into_room * (2 * clear);
    if (!can_stand(site, crossing.near, arena.fighter) || !can_stand(site, crossing.far, arena.fighter))
        return std::nullopt;
    return crossing;
}

std::optional<Crossing> crossing_near(const Site& site, qv_cube::Room room, RoomSide side, float along) {
    constexpr float from_corner = 0.5f, step = 0.25f;
    const float last = site.arena.shape.room_size - from_corner;
    if (!std::isfinite(along)) return std::nullopt;
    along = std::clamp(along, from_corner, last);
    for (float off = 0; off <= last; off += step)
        for (const float place : {along - off, along + off}) {
            if (place < from_corner || place > last) continue;
            if (const auto crossing = crossing_at(site, room, side, place)) return crossing;
        }
    return std::nullopt;
}

}  // namespace qv_sim::arena

#include "qv_sim/arena/passage.hpp"

#include <algorithm>
#include <cmath>

#include "qv_sim/geom/turned.hpp"

namespace qv_sim::arena {

using map::RoomSide;

bool veiled(const Site& site, qv_cube::Room room, const qv_cube::Neighbour& neighbour) {
    if (site.veils.axis != neighbour.axis) return false;
    const qv_cube::Cell cell = qv_cube::cell_of(site.cube, site.arena.frames[room].block);
    const int cut = cell[neighbour.axis] + (neighbour.side == qv_cube::Side::pos ? 1 : 0);
    return cut == site.veils.low || cut == site.veils.high;
}

bool soft_border(const Arena& arena, qv_cube::Room room, const qv_cube::Neighbour& neighbour) {
    const auto is_soft = [&](qv_cube::Room r) { return arena.layouts[r].biome == config::Biome::Regolith; };
    return is_soft(room) || is_soft(neighbour.room);
}

std::optional<Crossing> crossing_at(const Site& site, qv_cube::Room room, RoomSide side, float along) {
    const Arena& arena = site.arena;
    const map::RoomFrame& frame = arena.frames[room];
    const auto [wall_border, gate_from, gate_to, end] = map::room_walls(arena.shape, arena.config, frame)[index(side)];
    if (along > gate_from && along < gate_to) return std::nullopt;

    // The feet stand so far from the middle of the wall that the body just clears it.
    const float clear = wall_half_thickness + arena.fighter.radius + 0.02f;
    const std::size_t across = map::across(side);
    const auto at = [&](float place) { return across == 0 ? Vec2{place, along} : Vec2{along, place}; };
    const auto in_world = [&](Vec3 in_block) { return geom::turned(site.cube.orientations[frame.block], in_block); };
    Vec3 out;  // of the room, across the wall
    out[frame.axis[across]] = frame.sign[across] * (map::is_far(side) ? 1.0f : -1.0f);

    Crossing crossing;
    if (wall_border == qv_cube::Border::ridge) {
        const float radius = arena.shape.edge_radius, sine = clear / radius;
        const float bend = (std::sqrt(1 - sine * sine) - sine) * 0.70710677f;
        Vec3 normal;
        normal[frame.normal_axis] = frame.normal_sign;
        crossing.near = floor_point(site, room, at(arena.shape.room_size + radius * bend));
        crossing.into_room = in_world((normal - out) * 0.70710677f);
        crossing.far = crossing.near - crossing.into_room * (2 * dot(crossing.near, crossing.into_room));
    } else {
        const float wall = map::is_far(side) ? arena.shape.room_size : 0, inwards = map::is_far(side) ? -clear : clear;
        crossing.near = floor_point(site, room, at(wall + inwards));
        crossing.into_room = in_world(-out);
        crossing.far = crossing.near - crossing.into_room * (2 * clear);
    }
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

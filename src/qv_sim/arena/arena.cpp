#include "qv_sim/arena/arena.hpp"

#include <algorithm>
#include <cmath>

#include "qv_base/invariant.hpp"
#include "qv_sim/geom/turned.hpp"

namespace qv_sim::arena {
namespace {

using map::RoomFrame;
using map::RoomSide;
using qv_base::invariant;

Vec3 to_world(const Site& site, const RoomFrame& frame, Vec3 in_block) {
    return geom::turned(site.cube.orientations[frame.block], in_block);
}

std::vector<BlockSolids> sort_by_block(const Arena& arena) {
    std::vector<std::vector<BlockSolid>> solids(static_cast<std::size_t>(qv_cube::block_count(arena.shape.size)));
    for (qv_cube::Room room = 0; room < arena.layouts.size(); ++room) {
        const RoomFrame& frame = arena.frames[room];
        const auto& pieces = arena.layouts[room].pieces;
        for (std::size_t i = 0; i < pieces.size(); ++i)
            solids[frame.block].push_back(
                {map::to_block(frame, pieces[i].solid), pieces[i].material, room, static_cast<std::uint16_t>(i)});
    }
    std::vector<BlockSolids> blocks;
    blocks.reserve(solids.size());
    for (auto& of_block : solids) blocks.push_back(build_solid_tree(std::move(of_block)));
    return blocks;
}

// A part of the side of a room, in the coordinates of its block.
Ends ends_between(const geom::Shape& shape, const RoomFrame& frame, RoomSide side, float from, float to) {
    const std::size_t across = map::across(side);
    const auto at = [&](float along) {
        if (map::is_far(side) && frame.ridge[across]) return map::fence_point(shape, frame, across, along, 0);
        const float place = map::is_far(side) ? shape.room_size : 0;
        return map::to_block(frame, across == 0 ? Vec3{place, along, 0} : Vec3{along, place, 0});
    };
    return {at(from), at(to)};
}

std::array<Ends, 4> gates_of(const Arena& arena, const RoomFrame& frame) {
    std::array<Ends, 4> gates;
    for (std::size_t i = 0; i < gates.size(); ++i) {
        const auto side = static_cast<RoomSide>(i);
        const float center = frame.gate_center[1 - map::across(side)], half = arena.walls.gate_half;
        gates[i] = ends_between(arena.shape, frame, side, center - half, center + half);
    }
    return gates;
}

}  // namespace

std::shared_ptr<const Arena> make_arena(int size, const config::ArenaConfig& config, Body fighter,
                                        std::vector<Layout> layouts,
                                        std::vector<std::shared_ptr<const nav::Grid>> grids) {
    invariant(size >= qv_cube::min_size && size <= qv_cube::max_size,
              "the model of the Cube has every size a map can be named with");
    const auto rooms = static_cast<std::size_t>(qv_cube::room_count(size));
    invariant(layouts.size() == rooms, "one layout per room");
    invariant(grids.size() == rooms, "one grid per room");

    auto arena = std::make_shared<Arena>();
    arena->shape = geom::make_shape(size, config.room_flat_size, config.edge_radius);
    arena->config = config;
    arena->fighter = fighter;
    arena->walls = make_walls(arena->shape, config);
    arena->frames.reserve(rooms);
    for (std::size_t room = 0; room < rooms; ++room) {
        arena->frames.push_back(map::room_frame(arena->shape, config, qv_cube::Room(room)));
        arena->gates.push_back(gates_of(*arena, arena->frames.back()));
    }
    arena->layouts = std::move(layouts);
    arena->grids = std::move(grids);
    arena->blocks = sort_by_block(*arena);
    return arena;
}

Vec3 floor_point(const Site& site, qv_cube::Room room, Vec2 at) {
    const RoomFrame& frame = site.arena.frames[room];
    const float size = site.arena.shape.room_size, radius = site.arena.shape.edge_radius;
    // How far the floor has bent along each axis, as the sine of the angle.
    Vec2 bend{at.x > size && frame.ridge[0] ? (at.x - size) / radius : 0,
              at.y > size && frame.ridge[1] ? (at.y - size) / radius : 0};
    if (bend == Vec2{}) return to_world(site, frame, map::to_block(frame, {at.x, at.y, 0}));

    if (bend.x > 0) at.x = size;
    if (bend.y > 0) at.y = size;
    const float square = dot(bend, bend);
    if (square > 1) bend = bend * (1 / std::sqrt(square));
    const float cosine = std::sqrt(std::max(1 - bend.x * bend.x - bend.y * bend.y, 0.0f));
    const Vec3 in_room{at.x + bend.x * radius, at.y + bend.y * radius, radius * cosine - radius};
    return to_world(site, frame, map::to_block(frame, in_room));
}

Vec3 room_coords(const Site& site, qv_cube::Room room, Vec3 point) {
    const RoomFrame& frame = site.arena.frames[room];
    const auto floor = geom::nearest_floor(site.arena.shape, point);
    Vec3 coords = map::to_room(frame, geom::turned_back(site.cube.orientations[frame.block], floor.point));
    coords.z = floor.height;
    return coords;
}

Vec3 world_direction(const Site& site, qv_cube::Room room, Vec3 in_room) {
    const RoomFrame& frame = site.arena.frames[room];
    Vec3 in_block;
    in_block[frame.axis[0]] = in_room.x * frame.sign[0];
    in_block[frame.axis[1]] = in_room.y * frame.sign[1];
    in_block[frame.normal_axis] = in_room.z * frame.normal_sign;
    return geom::turned(site.cube.orientations[frame.block], in_block);
}

Vec3 room_direction(const Site& site, qv_cube::Room room, Vec3 in_world) {
    const RoomFrame& frame = site.arena.frames[room];
    const Vec3 in_block = geom::turned_back(site.cube.orientations[frame.block], in_world);
    return {in_block[frame.axis[0]] * frame.sign[0], in_block[frame.axis[1]] * frame.sign[1],
            in_block[frame.normal_axis] * frame.normal_sign};
}

qv_cube::Room room_under(const Site& site, Vec3 point) {
    const auto [face, cell] = geom::spot_under(site.arena.shape, point);
    const auto room = qv_cube::room_at(site.cube, face, cell);
    invariant(room.has_value(), "the face of a region always touches its cell");
    return *room;
}

Vec3 marker_point(const Site& site, qv_cube::Room room, Marker marker) {
    return floor_point(site, room, site.arena.layouts[room].markers[static_cast<std::size_t>(marker)]);
}

RoomSide side_towards(const Site& site, qv_cube::Room room, const qv_cube::Neighbour& neighbour) {
    const RoomFrame& frame = site.arena.frames[room];
    Vec3 towards;
    towards[neighbour.axis] = static_cast<float>(qv_cube::sign(neighbour.side));
    const Vec3 in_block = geom::turned_back(site.cube.orientations[frame.block], towards);
    const std::size_t across = in_block[frame.axis[0]] != 0 ? 0 : 1;
    const bool far = in_block[frame.axis[across]] * frame.sign[across] > 0;
    return static_cast<RoomSide>(across + (far ? 2 : 0));
}

Ends gate_ends(const Site& site, qv_cube::Room room, RoomSide side) {
    const auto& [from, to] = site.arena.gates[room][map::index(side)];
    return {to_world(site, site.arena.frames[room], from), to_world(site, site.arena.frames[room], to)};
}

Ends side_ends(const Site& site, qv_cube::Room room, RoomSide side) {
    const RoomFrame& frame = site.arena.frames[room];
    const auto [from, to] = ends_between(site.arena.shape, frame, side, 1, site.arena.shape.room_size - 1);
    return {to_world(site, frame, from), to_world(site, frame, to)};
}

geom::Panel standing_panel(const Site& site, qv_cube::Room room, Vec2 from, Vec2 to, float height) {
    const Vec3 foot = floor_point(site, room, from), other_foot = floor_point(site, room, to);
    const Vec3 up = geom::up_at(site.arena.shape, foot);
    const float length = distance(foot, other_foot);
    const Vec3 along = length > 0 ? (other_foot - foot) / length : Vec3{};
    return {(foot + other_foot) / 2 + up * (height / 2), along, up, length / 2, height / 2};
}

}  // namespace qv_sim::arena

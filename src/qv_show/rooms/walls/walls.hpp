#pragma once

#include "qv_show/rooms/walls/wall_strip.hpp"
#include "qv_sim/arena/arena.hpp"

// What stands around a room, in the coordinates of its block: its own face of the walls to the neighbours and of the
// fences on the ridges, and the striped thresholds of its gates.
namespace qv_show::rooms {

WallMeshes room_walls(const qv_sim::arena::Arena& arena, qv_cube::Room room);
// Where the walls of a room stand, from gate to corner.
std::vector<WallPath> wall_paths(const qv_sim::arena::Arena& arena, qv_cube::Room room);
// Where its thresholds lie on the floor.
std::vector<qv_sim::geom::Rect> thresholds(const qv_sim::arena::Arena& arena, qv_cube::Room room);
// For a view from afar, where nothing smaller than `finest` metres is visible.
WallMeshes coarse_walls(const qv_sim::arena::Arena& arena, qv_cube::Room room, float finest);

// Where a wall stops beside a gate.
struct GateEnd {
    Vec3 foot, up, inwards;  // on the floor; along the post; from the middle of the wall into the room
    Vec3 to_gate;            // towards the middle of the gate
};
std::vector<GateEnd> gate_ends(const qv_sim::arena::Arena& arena, qv_cube::Room room);

// What a turning layer exposes: the cut through the Cube between two layers, `offset` metres from its middle along an
// axis, and the backs of the walls that stand on it, seen from the side of `way` (1 or -1). Rings and a line glow.
struct CutMeshes {
    Mesh metal, rings;
};
CutMeshes cut_face(const qv_sim::arena::Arena& arena, std::size_t axis, float offset, float way);

// Hides a dark room from anyone who looks in: thick at the floor, gone above the walls.
engine::asset::Mesh dark_haze(const qv_sim::arena::Arena& arena, qv_cube::Room room);
// The glow around the lights on the gate posts, visible only in a dark room.
engine::asset::Mesh gate_gleam(const qv_sim::arena::Arena& arena, qv_cube::Room room);

}  // namespace qv_show::rooms

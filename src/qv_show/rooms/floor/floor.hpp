#pragma once

#include <span>
#include <vector>

#include "engine/asset/mesh.hpp"
#include "qv_sim/arena/arena.hpp"

// The floors of rooms, in the coordinates of their blocks. They follow the rounded surface of the Cube: a room at a
// ridge includes half of the rounding.
namespace qv_show::rooms {

using engine::Vec2;
using engine::Vec3;
using engine::asset::Mesh;
using qv_sim::arena::Arena;

// Texture coordinates are metres divided by `ground_tile`; vertex colours vary the ground texture of the biome.
Mesh floor_mesh(const Arena& arena, qv_cube::Room room);

// Dust drifted against the walls of a room with a paved floor, fading by its alpha. Elsewhere it is part of
// `floor_mesh`.
Mesh dust_on_slabs(const Arena& arena, qv_cube::Room room);

// Gives a mesh on the floor of a room the texture coordinates and tangents for ground textures.
void add_ground_uvs(Mesh& mesh, const qv_sim::geom::Shape& shape, const qv_sim::map::RoomFrame& frame);

// The ground of a room as it fades out, by its alpha, over the rounded edges of its neighbours on the same block. Empty
// if it has none.
Mesh fading_floor(const Arena& arena, qv_cube::Room room);

// The `step` of `floor_lines` for a floor seen from afar.
constexpr int coarse_step(const qv_sim::geom::Shape& shape) { return shape.size > 4 ? 4 : 2; }

// `floor_mesh` in a few large pieces, coloured with the averages of the ground textures.
Mesh coarse_floor(const Arena& arena, qv_cube::Room room, std::span<const Vec3> averages);

// How much a point on the Cube's surface belongs to the face across each axis. The shares add up to 1.
Vec3 face_shares(const qv_sim::geom::Shape& shape, Vec3 point);

// The lines that a floor is cut along, in metres: one every metre, and every few degrees over a ridge. Returns only
// every `step`th.
std::vector<float> floor_lines(const qv_sim::geom::Shape& shape, bool ridge, int step = 1);

std::vector<qv_cube::Room> rooms_of_block(const Arena& arena, qv_cube::Block block);

}  // namespace qv_show::rooms

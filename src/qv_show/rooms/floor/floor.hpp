#pragma once

#include <span>
#include <vector>

#include "engine/asset/mesh.hpp"
#include "qv_sim/arena/arena.hpp"

// The floors of rooms, in the coordinates of their blocks. They lie on the rounded surface of the Cube: where a room
// meets a ridge, half of the rounding is its own.
namespace qv_show::rooms {

using engine::Vec2;
using engine::Vec3;
using engine::asset::Mesh;
using qv_sim::arena::Arena;

// With the picture of the biome's ground in mind: metres over `ground_tile` as texture coordinates, colours that vary
// it.
Mesh floor_mesh(const Arena& arena, qv_cube::Room room);

// What the wind piled up along the walls of a room with a paved floor, fading by its alpha. Elsewhere it is part of the
// floor.
Mesh dust_on_slabs(const Arena& arena, qv_cube::Room room);

// Gives a mesh on the floor of a room the texture coordinates and tangents for pictures of grounds.
void lay_picture(Mesh& mesh, const qv_sim::geom::Shape& shape, const qv_sim::map::RoomFrame& frame);

// The ground of a room as it runs out over the roundings of its neighbours on the same block, fading by its alpha.
// Empty where there are none.
Mesh fading_floor(const Arena& arena, qv_cube::Room room);

// Of the lines of a floor that is seen from afar.
constexpr int coarse_step(const qv_sim::geom::Shape& shape) { return shape.size > 4 ? 4 : 2; }

// The same in few large pieces, and in the average colours of the biomes' pictures.
Mesh coarse_floor(const Arena& arena, qv_cube::Room room, std::span<const Vec3> averages);

// How much of a point on the Cube's surface belongs to the faces across each axis; together 1.
Vec3 face_shares(const qv_sim::geom::Shape& shape, Vec3 point);

// The lines that a floor is cut along, in metres: every metre; over a ridge, every few degrees. Of them, only each
// `step`th.
std::vector<float> floor_lines(const qv_sim::geom::Shape& shape, bool ridge, int step = 1);

std::vector<qv_cube::Room> rooms_of_block(const Arena& arena, qv_cube::Block block);

}  // namespace qv_show::rooms

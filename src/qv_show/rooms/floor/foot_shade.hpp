#pragma once

#include "engine/asset/mesh.hpp"
#include "qv_sim/arena/arena.hpp"

namespace qv_show::rooms {

// Soft contact shadows on the floor around everything that stands in a room, so that nothing seems to hover. Black,
// with the darkness in alpha, in the coordinates of the room's block.
engine::asset::Mesh foot_shade(const qv_sim::arena::Arena& arena, qv_cube::Room room);

// How far the roots of a trunk run out over the ground.
float roots_of(const qv_sim::arena::Piece& piece);

}  // namespace qv_show::rooms

#pragma once

#include "engine/asset/mesh.hpp"
#include "qv_sim/arena/arena.hpp"

namespace qv_show::plain {

engine::Vec3 colour_of(qv_sim::config::Biome biome);

// The floor of a room, its walls and the bare shapes of what stands in it, in the coordinates of its block.
engine::asset::Mesh room_mesh(const qv_sim::arena::Arena& arena, qv_cube::Room room);

}  // namespace qv_show::plain

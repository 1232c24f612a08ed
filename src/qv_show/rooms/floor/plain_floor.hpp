#pragma once

#include "engine/asset/mesh.hpp"
#include "qv_sim/arena/arena.hpp"

namespace qv_show::rooms {

// The floor of a room without textures, in the coordinates of its block: facets of earth or tiles, dark where things
// stand on them. The colours of two biomes blend over the ridge between them.
engine::asset::Mesh plain_floor(const qv_sim::arena::Arena& arena, qv_cube::Room room);
// The same in a few large pieces.
engine::asset::Mesh coarse_plain_floor(const qv_sim::arena::Arena& arena, qv_cube::Room room);

}  // namespace qv_show::rooms

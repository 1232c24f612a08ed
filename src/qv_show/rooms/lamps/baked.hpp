#pragma once

#include <vector>

#include "engine/asset/mesh.hpp"
#include "qv_sim/arena/arena.hpp"

namespace qv_show::rooms {

using engine::Vec3;
using engine::asset::Mesh;
using qv_sim::arena::Arena;

// Processors that draw in place of a card can't light every pixel anew in each frame. What never moves in its room
// gets its light here, once: the mesh's colours become what its corners send to the eye, and its material need not be
// lit. `shadowed` is for what stands free; walls would shade themselves.
// The lamps of neighbours hang at the same places however the Cube is turned, so this light stays true.
Mesh baked(const Arena& arena, qv_cube::Room room, Mesh mesh, bool shadowed);

}  // namespace qv_show::rooms

#pragma once

#include <vector>

#include "engine/asset/mesh.hpp"
#include "qv_sim/arena/arena.hpp"

namespace qv_show::rooms {

using engine::Vec3;
using engine::asset::Mesh;
using qv_sim::arena::Arena;

// Software renderers can't light every pixel in every frame. Static meshes of a room get their light here, once: it is
// multiplied into their vertex colours, and their material need not be lit. `shadowed` is for free-standing things;
// walls would shadow themselves. The lamps of neighbours hang at the same places however the Cube is turned, so this
// light stays valid.
Mesh baked(const Arena& arena, qv_cube::Room room, Mesh mesh, bool shadowed);

}  // namespace qv_show::rooms

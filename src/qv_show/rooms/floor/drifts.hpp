#pragma once

#include "engine/asset/mesh.hpp"
#include "qv_sim/arena/arena.hpp"

namespace qv_show::rooms {

// Sand, earth or dust that has drifted against the walls of a room: low banks with bare wall between them, higher in
// corners.
// Positions, normals and triangles, in the coordinates of the room's block.
engine::asset::Mesh drifts(const qv_sim::arena::Arena& arena, qv_cube::Room room);

}  // namespace qv_show::rooms

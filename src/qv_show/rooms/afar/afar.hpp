#pragma once

#include <array>

#include "engine/asset/mesh.hpp"
#include "qv_show/rooms/floor/ground_pictures.hpp"
#include "qv_sim/arena/arena.hpp"

// Rooms as one sees them from outside of the Cube, where a wall is a few pixels high and hundreds of rooms show at
// once.
namespace qv_show::rooms {

using Averages = std::array<engine::Vec3, ground_count>;

// Everything that stands in a room as one mesh, in the coordinates of its block. Its colours hold the light of the
// lamps, so that its material need not be lit. `grounds`: what the pictures of the floors come to; none where floors
// have no pictures.
engine::asset::Mesh room_from_afar(const qv_sim::arena::Arena& arena, qv_cube::Room room, const Averages* grounds);
// The lines of light along its walls, which warn when it is dark.
engine::asset::Mesh lines_from_afar(const qv_sim::arena::Arena& arena, qv_cube::Room room);

}  // namespace qv_show::rooms

#pragma once

#include <array>

#include "engine/asset/mesh.hpp"
#include "qv_show/rooms/floor/ground_pictures.hpp"
#include "qv_sim/arena/arena.hpp"

// Rooms as seen from outside the Cube, where a wall is a few pixels high and hundreds of rooms are visible at once.
namespace qv_show::rooms {

using Averages = std::array<engine::Vec3, ground_count>;

// Everything in a room as one mesh, in the coordinates of its block. Its colours include the light of the lamps, so its
// material need not be lit. `grounds`: the average colours of the ground textures; null where floors have no textures.
engine::asset::Mesh room_from_afar(const qv_sim::arena::Arena& arena, qv_cube::Room room, const Averages* grounds);
// The light strips along its walls, which turn red as a warning when it is dark.
engine::asset::Mesh strips_from_afar(const qv_sim::arena::Arena& arena, qv_cube::Room room);

}  // namespace qv_show::rooms

#pragma once

#include <string_view>

#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/ids.hpp"
#include "qv_sim/sim/struck.hpp"

// How the surfaces of a match sound.
namespace qv_game::sound {

using namespace qv_sim::sim;

// A step on the floor of a room.
std::string_view step_at(const Sim& sim, Room room, Vec3 point);

// A bullet that hits something there. Empty if there is nothing to hear.
std::string_view hit_at(const Sim& sim, Vec3 point, Struck struck);

}  // namespace qv_game::sound

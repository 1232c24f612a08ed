#pragma once

#include <string_view>

#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/ids.hpp"
#include "qv_sim/sim/struck.hpp"

// What the places of a match are made of, as one hears it.
namespace qv_game::sound {

using namespace qv_sim::sim;

// Of a boot on the floor of a room.
std::string_view step_at(const Sim& sim, Room room, Vec3 point);

// Of a bullet or a grenade that met something there. Empty: nothing to hear.
std::string_view hit_at(const Sim& sim, Vec3 point, Struck struck);

}  // namespace qv_game::sound

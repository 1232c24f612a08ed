#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Thorns and fly traps sting guests that move close by.
void sting_guests(Sim& sim);

// Vines may grab guests that run over the leaves while a host is alive in the room.
void grab_runners(Sim& sim);

}  // namespace qv_sim::game

#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. Countdowns, the ability, the ultimate, the weapon in hand, the grenade hand and reloads.
void run_actions(Sim& sim, TickContext& tick);

}  // namespace qv_sim::game

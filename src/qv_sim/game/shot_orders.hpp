#pragma once

#include "qv_sim/config/kinds.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Fires the bullets that turrets and copies ordered a tick ago.
void fire_ordered_shots(Sim& sim, TickContext& tick);

// An order for any other weapon is dropped.
bool fires_bullets(const Sim& sim, config::Weapon weapon);

}  // namespace qv_sim::game

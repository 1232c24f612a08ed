#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// What a fighter sees, hears and knows in this tick. The lists are reused.
void perceive(const Sim& sim, FighterId fighter, Perception& perception);

}  // namespace qv_sim::game

#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// One tick of a fighter's ring, and what all rings of a tick erased.
void grow_ring(Sim& sim, FighterId fighter);
void apply_erased(Sim& sim);

}  // namespace qv_sim::game

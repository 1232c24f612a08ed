#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Starts a ring where the fighter stands, in place of its previous one.
void start_ring(Sim& sim, const Fighter& fighter);
void remove_ring(Laid& laid, FighterId fighter);

// One tick of a fighter's ring; then the removal of what all rings erased in this tick.
void grow_ring(Sim& sim, FighterId fighter);
void apply_erased(Sim& sim);

}  // namespace qv_sim::game

#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// A press lays a ring where the fighter stands; its last one is gone.
void lay_ring(Sim& sim, const Fighter& fighter);
void drop_ring(Laid& laid, FighterId fighter);

// One tick of a fighter's ring, and what all rings of a tick erased.
void grow_ring(Sim& sim, FighterId fighter);
void apply_erased(Sim& sim);

}  // namespace qv_sim::game

#pragma once

#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/ids.hpp"

namespace qv_sim::state {

// The match as the player of one fighter may know it. Of the others it has only what can be seen of them, and the
// positions only of partners and `known` fighters.
Sim redacted_for(const Sim& sim, FighterId fighter, const FighterSet& known);

}  // namespace qv_sim::state

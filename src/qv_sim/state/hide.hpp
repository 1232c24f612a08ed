#pragma once

#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/ids.hpp"

namespace qv_sim::state {

// The match as the player of one fighter may know it: of the others only what one sees of them, and of those that are
// neither its partners nor `known` not even their places.
Sim seen_by(const Sim& sim, FighterId fighter, const FighterSet& known);

}  // namespace qv_sim::state

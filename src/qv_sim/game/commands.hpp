#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. Carries out the turns that players order, then makes the commands what the tick obeys: looks turn with their
// layer, hands that hold the Cube drop their actions, mannequins stand, shooters aim.
void take_commands(Sim& sim, TickContext& tick);

}  // namespace qv_sim::game

#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. Carries out the turns that players order, then adjusts the commands: looks turn with their layer, hands that
// hold the Cube can do nothing else, mannequins stand still, scripted shooters aim.
void take_commands(Sim& sim, TickContext& tick);

}  // namespace qv_sim::game

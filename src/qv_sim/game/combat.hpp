#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. Throws, blows and shots of every fighter. Who comes first rotates every tick.
void run_attacks(Sim& sim, TickContext& tick);

}  // namespace qv_sim::game

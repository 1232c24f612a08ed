#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. Throws, blows and shots of every fighter; each tick another one comes first.
void run_attacks(Sim& sim, TickContext& tick);

}  // namespace qv_sim::game

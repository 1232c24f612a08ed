#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. What rooms do to those inside: tracks, radiation, plants, rams, darkness; then regeneration and auras.
void run_hazards(Sim& sim, TickContext& tick);

}  // namespace qv_sim::game

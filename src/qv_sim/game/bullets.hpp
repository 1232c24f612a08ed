#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. Bullets of earlier ticks and of this one fly on and hit.
void fly_bullets(Sim& sim, TickContext& tick);

}  // namespace qv_sim::game

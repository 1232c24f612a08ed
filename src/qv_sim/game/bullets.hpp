#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. Bullets fly and hit, those fired in this tick included.
void fly_bullets(Sim& sim, TickContext& tick);

}  // namespace qv_sim::game

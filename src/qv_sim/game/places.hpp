#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. Where second selves and images stand after this tick.
void update_places(Sim& sim, TickContext& tick);

}  // namespace qv_sim::game

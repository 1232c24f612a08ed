#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. Fighters wave, until they do something else.
void wave_hands(Sim& sim, TickContext& tick);

}  // namespace qv_sim::game

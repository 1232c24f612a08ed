#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Fighters pick up what they stand on and can use, without a key. Who comes first rotates every tick.
void pick_up_items(Sim& sim);

}  // namespace qv_sim::game

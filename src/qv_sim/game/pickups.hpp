#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Fighters take what they stand on and can use, without a key; each tick another one comes first.
void pick_up_items(Sim& sim);

}  // namespace qv_sim::game

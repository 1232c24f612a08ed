#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. Places the decoys and removes expired images.
void update_places(Sim& sim, TickContext& tick);

}  // namespace qv_sim::game

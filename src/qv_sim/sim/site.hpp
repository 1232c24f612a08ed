#pragma once

#include "qv_sim/arena/arena.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::sim {

// The arena as it stands in this tick, for every question about floors, walls and lines.
arena::Site site(const Sim& sim);

}  // namespace qv_sim::sim

#pragma once

#include <cstddef>

#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/results.hpp"

namespace qv_sim::game {

// The table of a match as it stands now.
Results make_results(const Sim& sim);

// Whether at most one team lives, late enough in the match to count.
bool is_over(const Sim& sim);

}  // namespace qv_sim::game

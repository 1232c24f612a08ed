#pragma once

#include <cstddef>

#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/results.hpp"

namespace qv_sim::game {

// The table of a match as it stands now.
Results make_results(const Sim& sim);

// Whether at most one team is alive. Never before the scramble is over.
bool is_over(const Sim& sim);

}  // namespace qv_sim::game

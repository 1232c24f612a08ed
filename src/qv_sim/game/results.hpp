#pragma once

#include <cstddef>

#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/results.hpp"

namespace qv_sim::game {

// The table of a match as it stands now.
Results make_results(const Sim& sim);

std::size_t teams_alive(const Sim& sim);

// On a client, from what it knows of the match: whether more than one team lives or it is too early to tell.
bool is_over(const Sim& sim);

}  // namespace qv_sim::game

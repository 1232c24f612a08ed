#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::state {

// Whether `sim` can go on as `saved`, which came from outside: it is a state of the same match, and everything in it
// names something that exists.
bool fits(const Sim& sim, const Sim& saved);

// Whether the rules can go on with a fighter in this state.
bool is_valid_fighter(const Fighter& fighter);

}  // namespace qv_sim::state

#pragma once

#include "qv_sim/state/own_fighter.hpp"

namespace qv_netplay {

// Corrects what was mispredicted some ticks ago: where prediction and truth agree, nothing changes; counts move by the
// difference; everything else takes the true value. The motion is left alone. False when nothing was wrong.
bool correct(qv_sim::state::OwnFighter& now, const qv_sim::state::OwnFighter& predicted,
             const qv_sim::state::OwnFighter& truth);

}  // namespace qv_netplay

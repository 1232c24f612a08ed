#pragma once

#include "qv_base/fields.hpp"
#include "qv_sim/sim/phase.hpp"

namespace qv_sim::sim {

// clang-format off
QV_NAMES(MatchPhase, "scramble", "solving", "fight", "blackout", "final_room", "sudden_death")
// clang-format on

}  // namespace qv_sim::sim

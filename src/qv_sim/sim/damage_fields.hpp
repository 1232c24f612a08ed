#pragma once

#include "qv_base/fields.hpp"
#include "qv_sim/sim/damage.hpp"

namespace qv_sim::sim {

// clang-format off
QV_NAMES(CauseKind, "darkness", "sudden_death", "lava", "weapon", "grenade", "guardian", "live_track", "radiation",
         "nettles", "vines", "ram", "ultimate", "strike")
QV_RECORD(Cause, kind, fighter, weapon, guardian, thorns)
QV_RECORD(Blow, cause, head)
// clang-format on

}  // namespace qv_sim::sim

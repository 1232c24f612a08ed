#pragma once

#include "qv_base/fields.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/mode/lessons_fields.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/mode/plan_fields.hpp"

namespace qv_sim::mode {

// clang-format off
QV_RECORD(Drive, lead, warning, rotation, next, at_random, quick_count, quick_ticks, end, repeat_permille, last,
          before_last)
QV_NAMES(Decision, "last_team", "deathmatch", "time")
QV_RECORD(Mode, kind, player, plan, drive, decision, lessons)
// clang-format on

}  // namespace qv_sim::mode

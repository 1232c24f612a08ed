#pragma once

#include "qv_base/fields.hpp"
#include "qv_sim/mode/plan.hpp"
#include "qv_sim/sim/calendar_fields.hpp"

namespace qv_sim::mode {

// clang-format off
QV_RECORD(Plan, scramble, solve, blackouts, scramble_end, solved_at, final_at, sudden_at, sudden_end, final_room,
          darkness)
// clang-format on

}  // namespace qv_sim::mode

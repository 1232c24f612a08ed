#pragma once

#include "qv_base/fields.hpp"
#include "qv_cube/cube_fields.hpp"
#include "qv_sim/sim/calendar.hpp"

namespace qv_sim::sim {

// clang-format off
QV_RECORD(Twist, move, announce, warn, seal, commit)
QV_RECORD(Blackout, step, rooms, announce, flicker, at)
QV_RECORD(PlayerTurn, fighter, move, from, until)
QV_RECORD(SuddenDeathAt, at)
QV_RECORD(NothingAhead)
QV_VARIANT(Ahead)
QV_RECORD(Forecast, next, due)
QV_RECORD(Calendar, twists, blackouts, ordered, busy_until, turn, turns_made, forecast)
// clang-format on

}  // namespace qv_sim::sim

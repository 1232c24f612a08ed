#pragma once

#include "qv_base/fields.hpp"
#include "qv_sim/sim/fighter_fields.hpp"
#include "qv_sim/sim/orders.hpp"

namespace qv_sim::sim {

// clang-format off
QV_RECORD(Stand, at, facing)
QV_RECORD(RespawnOrder, fighter, room, stand, conduct, mark)
QV_RECORD(RelocationOrder, fighter, room, stand)
QV_RECORD(Timer, number, due, period)
// clang-format on

}  // namespace qv_sim::sim

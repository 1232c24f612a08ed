#pragma once

#include "qv_base/fields.hpp"
#include "qv_sim/sim/items.hpp"

namespace qv_sim::sim {

// clang-format off
QV_RECORD(Item, number, kind, amount, point)
QV_RECORD(ItemTimer, at, item)
QV_RECORD(Refill, room, kind, amount, lying, due)
// clang-format on

}  // namespace qv_sim::sim

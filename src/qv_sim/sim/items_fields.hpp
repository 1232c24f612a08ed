#pragma once

#include "qv_base/fields.hpp"
#include "qv_sim/sim/items.hpp"

namespace qv_sim::sim {

// clang-format off
QV_RECORD(Item, number, kind, amount, point)
QV_RECORD(ItemTimer, at, item)
QV_RECORD(Refill, room, kind, amount, lying, due)
QV_RECORD(PutItem, room, kind, amount, lifetime, from)
QV_RECORD(DropLoadout, fighter)
QV_RECORD(DropLoot, guardian, position, up, facing, kind, amount)
QV_RECORD(TeamOut, team)
QV_VARIANT(AnyDropOrder)
// clang-format on

}  // namespace qv_sim::sim

template <>
struct qv_base::Container<qv_sim::sim::DropOrder> : qv_base::Container<qv_sim::sim::AnyDropOrder> {};

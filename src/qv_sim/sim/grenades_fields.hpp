#pragma once

#include "qv_base/fields.hpp"
#include "qv_sim/sim/grenades.hpp"
#include "qv_sim/sim/struck_fields.hpp"

namespace qv_sim::sim {

// clang-format off
QV_RECORD(Rest, on, normal)
QV_RECORD(Grenade, number, owner, hot, position, velocity, blast_at, rest)
// clang-format on

}  // namespace qv_sim::sim

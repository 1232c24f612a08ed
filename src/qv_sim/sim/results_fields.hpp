#pragma once

#include "qv_base/fields.hpp"
#include "qv_sim/sim/results.hpp"

namespace qv_sim::sim {

// clang-format off
QV_RECORD(ResultRow, fighter, place, fell, kills, deaths, damage, time)
QV_RECORD(Results, rows, end, winner)
QV_RECORD(StagedResults, results, at)
// clang-format on

}  // namespace qv_sim::sim

#pragma once

#include "qv_base/fields.hpp"
#include "qv_sim/sim/struck.hpp"

namespace qv_sim::sim {

// clang-format off
QV_NAMES(StruckKind, "nothing", "floor", "cut_plane", "seam_wall", "fence", "piece", "fighter", "photon_shield",
         "guardian", "guardian_shield", "helper")
QV_RECORD(Struck, kind, number)
// clang-format on

}  // namespace qv_sim::sim

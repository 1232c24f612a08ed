#pragma once

#include "qv_base/fields.hpp"
#include "qv_sim/movement/motion.hpp"

namespace qv_sim::movement {

// clang-format off
QV_RECORD(Motion, position, velocity, up, facing, grounded, grounded_before)
// clang-format on

}  // namespace qv_sim::movement

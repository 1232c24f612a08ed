#pragma once

#include "qv_base/fields.hpp"
#include "qv_cube/cube_fields.hpp"
#include "qv_sim/sim/command.hpp"

namespace qv_sim::sim {

// clang-format off
QV_RECORD(Command, wish, look, jump, fire, reload, weapon, crouch, use_ability, ability, ultimate, grenade, strike,
          twist, wave)
// clang-format on

}  // namespace qv_sim::sim

#pragma once

#include "qv_base/fields.hpp"
#include "qv_sim/sim/bullets.hpp"

namespace qv_sim::sim {

// clang-format off
QV_RECORD(Bullet, shot, shooter, weapon, position, direction, speed, flown, bounced, leg_from, hot, power, fixed_damage)
QV_RECORD(ShotOrder, shooter, target, weapon, damage, from)
// clang-format on

}  // namespace qv_sim::sim

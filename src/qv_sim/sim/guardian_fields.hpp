#pragma once

#include "qv_base/fields.hpp"
#include "qv_sim/sim/fighter_fields.hpp"
#include "qv_sim/sim/guardian.hpp"

namespace qv_sim::sim {

// clang-format off
QV_RECORD(RoutePoint, room, u, v)
QV_NAMES(GuardianState, "rises", "waits", "hunts", "returns")
QV_RECORD(Guardian, number, motion, health, stamina, shield, swing_left, swing_rest, target, hit_at, stopped_at,
          beam_charge, beam_hold, aim, beam_rest, route, room, goal_room, threat, threat_at, home, sense_in, decay_rest,
          charge_from, beam_stopped, scripted, state, wounded_by)
QV_RECORD(Guardians, all, due, started, closed, appeared, last_room, left_out(orders), left_out(wounds),
          left_out(thorns))
// clang-format on

}  // namespace qv_sim::sim

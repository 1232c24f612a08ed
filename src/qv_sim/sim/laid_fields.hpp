#pragma once

#include "qv_base/fields.hpp"
#include "qv_sim/movement/motion_fields.hpp"
#include "qv_sim/sim/laid.hpp"

namespace qv_sim::sim {

// clang-format off
QV_NAMES(EffectKind, "rooted", "charging", "no_jump", "no_attack", "on_knees", "reflects", "unseen", "speed", "harm",
         "revealed", "unhealable", "shot_power")
QV_RECORD(Effect, end, value, source, fighter, kind)
QV_RECORD(Factors, speed, harm, shot_power, kinds)
QV_NAMES(MarkKind, "through_walls", "health")
QV_RECORD(Mark, seen, seers, end, fighter, kind)
QV_RECORD(Turret, owner, point, up)
QV_RECORD(Charge, owner, heading)
QV_RECORD(RootPoint, at, direction)
QV_RECORD(Roots, owner, room, end, points)
QV_RECORD(Eclipse, rooms, end, owner)
QV_RECORD(Statue, owner, room, place, facing, crouched, grounded, harm_share, weapon)
QV_RECORD(Tangle, members, end, owner)
QV_RECORD(Link, owner, target, gap, end, first_shot, first_tick)
QV_NAMES(HelperKind, "copy", "agent")
QV_RECORD(Helper, number, owner, kind, target, room, motion, health, next_turn, next_shot, bearing, cut_off)
QV_RECORD(EraserRing, owner, room, anchor, lift, start, ultimate_paid)
QV_RECORD(Laid, effects, factors, drain_rests, marks, turrets, charges, roots, eclipses, statues, tangles, links,
          helpers, rings, earliest_end, next_helper, left_out(attacked), left_out(drains), left_out(erased))
// clang-format on

}  // namespace qv_sim::sim

#pragma once

#include "qv_base/fields.hpp"
#include "qv_sim/config/layouts.hpp"
#include "qv_sim/movement/motion_fields.hpp"
#include "qv_sim/sim/damage_fields.hpp"
#include "qv_sim/sim/fighter.hpp"

namespace qv_sim::sim {

// clang-format off
QV_RECORD(Rounds, loaded, reserve)
QV_NAMES(ShieldPhase, "closed", "opening", "open", "closing")
QV_RECORD(Shield, phase, left)
QV_NAMES(HandState, "weapon_up", "lowering", "held", "raising", "ready", "swinging")
QV_RECORD(GrenadeHand, state, lowered, swing, trigger_up, let_go, blast_at, hot)
QV_RECORD(Held, on, remainder, found, idle, ready, end)
QV_RECORD(Ultimate, charge, until)
QV_RECORD(Daze, until, began, room, turn, reach)
QV_RECORD(Fall, fell_at, term_end, raised_for, blow, raiser)
QV_NAMES(Conduct, "plays", "stands", "scripted")
QV_RECORD(Fighter, number, race, team, conduct, full_health, mark, in_play, died_at, hurt_at, health, last_blow, fall,
          kills, deaths, damage_dealt, motion, crouched, room, zone, zone_piece, stamina, winded, in_hand, guns,
          grenades, cooling, switch_left, reload_left, bloom, throw_pause, strike_left, wave_left, hand, ability,
          shield, held, twist_ready_at, ultimate, per_second, cover_spent, skin_ready_at, phase_ready_at, forge_ticks,
          hot_until, concealed, exposed, forging, daze, shots, outside, unseen)
// clang-format on

}  // namespace qv_sim::sim

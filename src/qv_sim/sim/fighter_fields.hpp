#pragma once

#include "qv_base/fields.hpp"
#include "qv_sim/config/props.hpp"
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
QV_PART(Person, number, race, team, conduct, full_health, mark, kills, deaths, damage_dealt, ability, ultimate,
        twist_ready_at, shots, left_out(lag), played_by_person)
QV_PART(Presence, in_play, died_at, hurt_at, health, motion, room, zone, zone_piece, stamina, in_hand, guns, grenades,
        cover_spent, skin_ready_at, phase_ready_at, forge_ticks, unseen)
QV_PART(Life, last_blow, fall, crouched, winded, cooling, switch_left, bloom, throw_pause, per_second, hot_until,
        exposed, forging, daze)
QV_PART(Deeds, reload_left, strike_left, wave_left, hand, shield, held, concealed)
QV_PARTS(Fighter, Person, Presence, Life, Deeds)
// clang-format on

}  // namespace qv_sim::sim

#pragma once

#include <cstdint>

#include "qv_base/fields.hpp"

// What makes a bot easy, normal or hard: the numbers that its mind asks for. assets/bots/bots.ron explains each of
// them. Times are seconds, angles degrees, distances metres, health HP.
namespace qv_ai::profile {

// How bots of one team play together.
struct PairNumbers {
    std::uint32_t pair_reach = 1;
    float pair_near = 8;
    float pair_gap = 3;
    float raise_finish = 1.5f;
    float raise_return = 6;
    float raise_retreat_health = 25;
    float raise_calm = 2;
    float crawl_cover = 5;
    float crawl_comes = 1;

    bool operator==(const PairNumbers&) const = default;
};
QV_RECORD(PairNumbers, pair_reach, pair_near, pair_gap, raise_finish, raise_return, raise_retreat_health, raise_calm,
          crawl_cover, crawl_comes)

struct Profile {
    // Aim and trigger.
    float reaction = 0, aim_error = 0, aim_drift = 0, turn_rate = 0, lead = 0, bullet_lead = 0, head_chance = 0,
          aim_legs = 0, aim_edge = 0, aim_edge_out = 0, aim_edge_height = 0, aim_head_up = 0, aim_hold = 0,
          fire_cone = 0, rail_cone = 0, lof_margin = 0, stop_distance = 0, spread_slack = 0, burst_slack = 0,
          burst_rest = 0;
    std::uint32_t burst_through = 0;
    float shotgun_min_damage = 0;

    // Legs, shield and grenades.
    float run_reserve = 0, dodge = 0, dodge_reaction = 0, rail_gap = 0, shield_react = 0, shield_face = 0,
          shield_reserve = 0, grenade_use = 0, grenade_error = 0, grenade_near = 0, grenade_cook = 0, grenade_spare = 0;

    // Which gun, and from how far.
    float autorifle_range = 0, shotgun_range = 0, rifle_range = 0, railgun_range = 0, railgun_max = 0,
          sword_distance = 0, shotgun_distance = 0, pistol_distance = 0, autorifle_distance = 0, rifle_distance = 0,
          railgun_distance = 0, rifle_keep = 0, melee_rush = 0;
    std::uint32_t dry_reach = 0;

    // To begin a fight, to leave it, to force a move.
    float engage_time = 0, ambush_time = 0, fight_odds = 0, answer_time = 0, retreat_health = 0, retreat_time = 0;
    std::uint32_t crowd_count = 0;
    float crowd_ratio = 0, cover_use = 0, crouch_chance = 0, lof_patience = 0, stall_time = 0, resolve = 0,
          caution_density = 0, caution_full = 0, caution_max = 0, end_retreat_health = 0, end_crowd_ratio = 0,
          end_fight_odds = 0, end_ambush_time = 0, end_crouch_chance = 0;

    // Peeks out of cover.
    float peek_will = 0, rail_peek = 0, peek_hide_min = 0, peek_hide_max = 0;
    std::uint32_t peek_shots = 0;
    float peek_out_max = 0;

    // The manners of the automatic rifle.
    float rifle_assault = 0, rifle_strafe = 0, rifle_crouch = 0, assault_range = 0, assault_distance = 0,
          assault_edge = 0, assault_weave = 0, strafe_min = 0, strafe_max = 0, crouch_from = 0, crouch_time = 0;

    // Where to go and what for.
    float heal_health = 0, heal_until = 0, hunt_health = 0;
    std::uint32_t hunt_reach = 0, attack_hunt = 0, patrol_reach = 0;
    float patrol_dwell = 0;
    std::uint32_t ammo_low = 0;
    float loot_detour = 0, role_defend = 0, role_gather = 0, role_attack = 0, role_delay = 0, peek_min = 0,
          peek_max = 0;

    // Ways.
    float lava_cost = 0, lava_rush_cost = 0, lava_rush_health = 0, spore_cost = 0, phase_gain = 0, phase_threat = 0,
          phase_retreat_health = 0, phase_chase_health = 0;

    // The ground of the races at home.
    float grass_reserve = 0, grass_hop = 0, grass_ambush = 0, grass_retreat = 0, grass_wait_max = 3600,
          water_heal_health = 0, dive_retreat = 0, dive_ambush = 0, dive_reserve = 0, lava_heat = 0;
    std::uint32_t forge_reach = 0;
    float skin_home_bonus = 0, skin_courage = 0, decoy_evidence = 0, decoy_memory = 0, decoy_mirror = 0;

    // Guardians.
    float guardian_flee = 14, guardian_fight = 35, guardian_back_off = 6, guardian_sure_health = 0.5f,
          guardian_sure_firepower = 1;

    PairNumbers duo;

    bool operator==(const Profile&) const = default;
};
QV_RECORD(Profile, reaction, aim_error, aim_drift, turn_rate, lead, bullet_lead, head_chance, aim_legs, aim_edge,
          aim_edge_out, aim_edge_height, aim_head_up, aim_hold, fire_cone, rail_cone, lof_margin, stop_distance,
          spread_slack, burst_slack, burst_rest, burst_through, shotgun_min_damage, run_reserve, dodge, dodge_reaction,
          rail_gap, shield_react, shield_face, shield_reserve, grenade_use, grenade_error, grenade_near, grenade_cook,
          grenade_spare, autorifle_range, shotgun_range, rifle_range, railgun_range, railgun_max, sword_distance,
          shotgun_distance, pistol_distance, autorifle_distance, rifle_distance, railgun_distance, rifle_keep,
          melee_rush, dry_reach, engage_time, ambush_time, fight_odds, answer_time, retreat_health, retreat_time,
          crowd_count, crowd_ratio, cover_use, crouch_chance, lof_patience, stall_time, resolve, caution_density,
          caution_full, caution_max, end_retreat_health, end_crowd_ratio, end_fight_odds, end_ambush_time,
          end_crouch_chance, peek_will, rail_peek, peek_hide_min, peek_hide_max, peek_shots, peek_out_max,
          rifle_assault, rifle_strafe, rifle_crouch, assault_range, assault_distance, assault_edge, assault_weave,
          strafe_min, strafe_max, crouch_from, crouch_time, heal_health, heal_until, hunt_health, hunt_reach,
          (attack_hunt), patrol_reach, patrol_dwell, ammo_low, loot_detour, (role_defend), (role_gather), (role_attack),
          (role_delay), peek_min, peek_max, lava_cost, lava_rush_cost, lava_rush_health, spore_cost, phase_gain,
          phase_threat, phase_retreat_health, phase_chase_health, grass_reserve, grass_hop, grass_ambush, grass_retreat,
          (grass_wait_max), water_heal_health, dive_retreat, dive_ambush, dive_reserve, lava_heat, forge_reach,
          skin_home_bonus, skin_courage, decoy_evidence, decoy_memory, decoy_mirror, (guardian_flee), (guardian_fight),
          (guardian_back_off), (guardian_sure_health), (guardian_sure_firepower), (duo))

// The profiles that the bots of one match play.
struct Levels {
    float memory = 5;  // seconds for which a bot remembers whom it saw, heard or felt
    Profile easy, normal, hard;

    bool operator==(const Levels&) const = default;
};
QV_RECORD(Levels, memory, easy, normal, hard)

}  // namespace qv_ai::profile

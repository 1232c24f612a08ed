#pragma once

#include "qv_ai/bot/here.hpp"
#include "qv_ai/bot/memory.hpp"
#include "qv_sim/config/weapons.hpp"

// How long a weapon needs to kill, and which one suits a distance.
namespace qv_ai::bot {

using qv_sim::config::Weapon;

// How well a shooter aims, and at what.
struct Marksman {
    float aim_error = 3.5f;  // degrees
    float head = 0, legs = 0, edge = 0, edge_out = 0;
};
Marksman marksman(const profile::Profile& profile);

// The share of shots that hit a target moving across the line of fire at `speed`.
float hit_rate(const qv_sim::config::FirearmConfig& gun, const Marksman& shooter, float distance, float speed);

struct Fight {
    Weapon weapon{};
    float distance = 0;
    float health = 0;  // of the target, HP
    float speed = 0;   // of the target, across the line
};
// Seconds; infinite if the weapon doesn't reach.
float kill_time(const Here& here, const Marksman& shooter, const Fight& fight);

// The damage to expect of one shotgun shot, HP.
float expected_damage(const qv_sim::config::FirearmConfig& gun, float distance);

// Chosen by the ranges of the profile among the weapons that have rounds.
Weapon weapon_for(const Here& here, float distance);
// The distance at which the bot wants to fight with a weapon.
float preferred_distance(const profile::Profile& profile, Weapon weapon);

}  // namespace qv_ai::bot

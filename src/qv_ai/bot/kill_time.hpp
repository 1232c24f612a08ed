#pragma once

#include "qv_ai/bot/here.hpp"
#include "qv_ai/bot/memory.hpp"
#include "qv_sim/config/weapons.hpp"

// How long a weapon needs to kill, and which one suits a distance.
namespace qv_ai::bot {

using qv_sim::config::Weapon;

// How well somebody aims, and at what.
struct Marksman {
    float aim_error = 3.5f;  // degrees
    float head = 0, legs = 0, edge = 0, edge_out = 0;
};
Marksman marksman(const profile::Profile& profile);

// The share of its shots that land, at a target that moves across the line at that speed.
float landed_share(const qv_sim::config::FirearmConfig& gun, const Marksman& shooter, float distance, float speed);

struct Fight {
    Weapon weapon{};
    float distance = 0;
    float health = 0;  // of the target, HP
    float speed = 0;   // of the target, across the line
};
// Seconds; infinite when it can't.
float kill_time(const Here& here, const Marksman& shooter, const Fight& fight);

// The damage that one shot of a shotgun promises, HP.
float shot_promise(const qv_sim::config::FirearmConfig& gun, float distance);

// By the ranges of the profile, among the weapons that have rounds.
Weapon weapon_for(const Here& here, float distance);
// At which distance the bot wants to fight with it.
float working_distance(const profile::Profile& profile, Weapon weapon);

}  // namespace qv_ai::bot

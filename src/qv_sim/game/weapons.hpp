#pragma once

#include <array>
#include <cstdint>

#include "qv_sim/config/weapons.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// How much Fighter::bloom drops per tick once the gun can fire again. Full bloom is this times the recovery in ticks.
inline constexpr std::uint32_t bloom_decay_per_tick = 100;

// The firearms by config::Weapon, to save map lookups. The sword's entry is empty.
struct WeaponNumbers {
    std::array<config::FirearmConfig, config::weapon_count> firearms;
    std::array<std::uint32_t, config::weapon_count> max_rounds{};  // that a fighter can carry, loaded ones included
    std::array<std::uint32_t, config::weapon_count> max_bloom{};
    std::array<std::uint32_t, config::weapon_count> bloom_per_shot{};
};
WeaponNumbers weapon_numbers(const config::Config& config);
const config::FirearmConfig& firearm(const Sim& sim, config::Weapon weapon);
std::uint32_t max_rounds(const Sim& sim, config::Weapon weapon);

// Sword and pistol leave the other hand free.
constexpr bool is_two_handed(config::Weapon weapon) { return weapon > config::Weapon::Pistol; }
constexpr bool has_scope(config::Weapon weapon) { return weapon == config::Weapon::Rifle; }
const config::StrikeConfig& strike_config(const Sim& sim, config::Weapon weapon);

// The share of a gun's damage that is left at a distance.
float falloff(const config::DamageFalloff& falloff, float distance);

// What widens the cone of fire besides the gun itself.
struct Steadiness {
    float bloom = 0;  // of earlier shots, degrees
    float pace = 0;   // m/s over the floor
    bool grounded = true;
    bool crouched = false;
};
// The full angle of the next shot's cone, in degrees.
float shot_cone(const config::Config& config, const config::FirearmConfig& gun, const Steadiness& steadiness);
float shot_cone(const Sim& sim, const Fighter& fighter, config::Weapon weapon);
void widen_cone(const Sim& sim, Fighter& fighter);  // by a shot with the weapon in hand

}  // namespace qv_sim::game

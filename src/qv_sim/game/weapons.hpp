#pragma once

#include <array>
#include <cstdint>

#include "qv_sim/config/weapons.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// The firearms by config::Weapon, without a look into a map. The sword's entry is empty.
struct WeaponNumbers {
    std::array<config::FirearmConfig, config::weapon_count> firearms;
    std::array<std::uint32_t, config::weapon_count> most_rounds{};  // that a fighter can carry, loaded ones included
};
WeaponNumbers weapon_numbers(const config::Config& config);
const config::FirearmConfig& firearm(const Sim& sim, config::Weapon weapon);
std::uint32_t most_rounds(const Sim& sim, config::Weapon weapon);

// The full angle, in degrees, in which the next shot of this fighter would lie.
float shot_cone(const Sim& sim, const Fighter& fighter, config::Weapon weapon);

}  // namespace qv_sim::game

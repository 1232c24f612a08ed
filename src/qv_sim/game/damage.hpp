#pragma once

#include <cstdint>

#include "qv_sim/sim/damage.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::sim {
enum class HealSource : std::uint8_t;
}

namespace qv_sim::game {

// Phase. Applies the drains, then the damage queue in order.
void apply_damage(Sim& sim, TickContext& tick);

// Deals damage at once. Only for rules inside this phase; all others append to Sim::damage. Returns the health lost.
std::int32_t deal_damage(Sim& sim, const Damage& damage);

// The factor for damage to a fighter. While a statue stands in for it, this is the statue's share for shots, blasts
// and blows, and 0 for everything else.
float harm_factor(const Sim& sim, FighterId target, const Cause& cause);

// All healing goes through here. Returns the health gained.
std::int32_t heal(Sim& sim, Fighter& fighter, std::int32_t amount, HealSource source);

// An amount of health, harm or healing times a factor. Several factors are applied one after another, each rounded.
std::int32_t scaled(std::int32_t amount, float factor);

// Converts HP, as in the configuration, to the hundredths that a match counts in.
std::int32_t hundredths(std::uint32_t hp);

// The hundredths of HP that a rate per second yields in this tick. `rest` carries the remainder to the next one.
std::int32_t per_tick(std::uint32_t hp_per_second, std::uint32_t& rest);

}  // namespace qv_sim::game

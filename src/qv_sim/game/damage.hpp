#pragma once

#include <cstdint>

#include "qv_sim/sim/damage.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::sim {
enum class HealSource : std::uint8_t;
}

namespace qv_sim::game {

// Phase. Drains, then the damage queue in the order in which it was filled.
void apply_damage(Sim& sim, TickContext& tick);

// Hurts at once, for rules inside this phase; all others append to Sim::damage. Gives what it took.
std::int32_t deal_damage(Sim& sim, const Damage& damage);

// How much of a hit reaches a fighter. What stands for it takes its share of shots, blasts and blows, and nothing else.
float harm_factor(const Sim& sim, FighterId target, const Cause& cause);

// All healing. Gives what the fighter gained.
std::int32_t heal(Sim& sim, Fighter& fighter, std::int32_t amount, HealSource source);

// An amount of health, harm or healing times a factor. Several factors are applied one after another, each rounded.
std::int32_t scaled(std::int32_t amount, float factor);

// An amount that a document gives in HP, as a match counts health.
std::int32_t hundredths(std::uint32_t hp);

// What so many HP a second come to in this tick, in hundredths. `rest` keeps what is left for the next ticks.
std::int32_t each_tick(std::uint32_t hp_per_second, std::uint32_t& rest);

}  // namespace qv_sim::game

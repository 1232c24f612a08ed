#pragma once

#include <cstdint>

#include "qv_sim/sim/damage.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. Drains, then the damage queue in the order in which it was filled.
void apply_damage(Sim& sim, TickContext& tick);

// Hurts at once, for rules inside this phase; all others append to Sim::damage. Gives what it took.
std::int32_t deal_damage(Sim& sim, const Damage& damage);

// All healing. Gives what the fighter gained.
std::int32_t heal(Sim& sim, Fighter& fighter, std::int32_t amount, HealSource source);

// An amount of health, harm or healing times a factor. Several factors are applied one after another, each rounded.
std::int32_t scaled(std::int32_t amount, float factor);

}  // namespace qv_sim::game

#pragma once

#include "qv_sim/sim/damage.hpp"
#include "qv_sim/sim/fwd.hpp"

// The ultimate of the Quantums: what hurts one hurts all.
namespace qv_sim::game {

void entangle(Sim& sim, Fighter& quantum);
void pay_for_entanglement(Sim& sim, Fighter& quantum, Tick elapsed);

// apply_damage calls it for every hit that it dealt.
void pass_harm_on(Sim& sim, const Damage& damage, std::int32_t dealt);

}  // namespace qv_sim::game

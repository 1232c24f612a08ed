#pragma once

#include "qv_sim/sim/fwd.hpp"

// The ultimate of the Plants. Roots hold whom they caught, even when their plant is dead.
namespace qv_sim::game {

void take_root(Sim& sim, Fighter& plant);
void hold_with_roots(Sim& sim, Fighter& plant, Tick elapsed);

// Roots of an ultimate that is over let go: a plant that returns has none.
void wither_roots(Sim& sim);

// Whether an effect is a plant's hold on somebody else.
bool is_root(const Sim& sim, const Effect& effect);

}  // namespace qv_sim::game

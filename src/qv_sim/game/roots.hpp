#pragma once

#include "qv_sim/sim/fwd.hpp"

// The ultimate of the Plants. Roots hold whoever they caught, even after their plant has died.
namespace qv_sim::game {

void grow_roots(Sim& sim, Fighter& plant);
void hold_with_roots(Sim& sim, Fighter& plant, Tick elapsed);

// Frees those held by an ultimate that is over. A dead plant's ultimate runs on, at most until the plant respawns.
void wither_roots(Sim& sim);

// Whether an effect is a plant's hold on somebody else.
bool is_root(const Sim& sim, const Effect& effect);

}  // namespace qv_sim::game

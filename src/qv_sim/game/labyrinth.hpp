#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Hosts of the Labyrinth that have run straight for a while ram the nearest guest ahead.
void ram_guests(Sim& sim);

// … and sense every enemy near them, even through walls.
void sense_enemies(Sim& sim);

}  // namespace qv_sim::game

#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Hosts of the Labyrinth that have run straight for a while ram the nearest guest ahead.
void ram_guests(Sim& sim);

// … and know of every enemy near them, whatever stands in between.
void sense_enemies(Sim& sim);

}  // namespace qv_sim::game

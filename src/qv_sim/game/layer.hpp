#pragma once

#include "qv_cube/move.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Carries fighters, guardians, helpers, grenades, items, bullets and whatever else lies in a layer round with it. The
// Cube itself is turned by the caller.
void turn_layer_contents(Sim& sim, TickContext& tick, qv_cube::Move move);

}  // namespace qv_sim::game

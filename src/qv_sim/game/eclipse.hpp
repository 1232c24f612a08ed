#pragma once

#include "qv_sim/sim/fwd.hpp"

// The ultimate of the Cult: darkness over a whole face of the Cube.
namespace qv_sim::game {

void darken_face(Sim& sim, Fighter& cultist);
void keep_dark(Sim& sim, Fighter& cultist, Tick elapsed);

}  // namespace qv_sim::game

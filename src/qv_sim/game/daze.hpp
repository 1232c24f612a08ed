#pragma once

#include <vector>

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

void daze(Sim& sim, FighterId fighter, Tick time);

// Where a dazed fighter sees somebody who is not there.
std::vector<Vec3> mirages(const Sim& sim, FighterId fighter);

}  // namespace qv_sim::game

#pragma once

#include <vector>

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// A dazed fighter sees mirages; a dazed bot aims worse. Some races can't be dazed.
void daze(Sim& sim, FighterId fighter, Tick time);
bool is_dazed(const Sim& sim, FighterId fighter);

// The floor points where a dazed fighter sees something that is not there.
std::vector<Vec3> mirages(const Sim& sim, FighterId fighter);

}  // namespace qv_sim::game

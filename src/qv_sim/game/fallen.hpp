#pragma once

#include "qv_sim/sim/damage.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

void fall(Sim& sim, FighterId fighter, const Blow& blow);

// Phase. Partners raise the fallen, or their term runs out.
void tend_fallen(Sim& sim, TickContext& tick);

// When the last of a team is down, all of it dies.
void finish_team(Sim& sim, Team team);

}  // namespace qv_sim::game

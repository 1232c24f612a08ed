#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Who can be seen at all, whatever stands in between.
FighterSet revealed_to(const Sim& sim, FighterId viewer);  // through walls
bool hidden_from(const Sim& sim, FighterId viewer, FighterId fighter);
bool concealed_from(const Sim& sim, Vec3 eye, FighterId fighter);  // by the cover that it stands in
bool sees_decoy(const Sim& sim, FighterId viewer, FighterId of);

}  // namespace qv_sim::game

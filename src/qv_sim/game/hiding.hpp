#pragma once

#include <optional>

#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/ids.hpp"

namespace qv_sim::game {

// Who can be seen at all, regardless of walls.
FighterSet revealed_to(const Sim& sim, FighterId viewer);  // through walls
bool hidden_from(const Sim& sim, FighterId viewer, FighterId fighter);

// Cover hides a fighter from eyes farther away than this; none while it is not concealed.
std::optional<float> hidden_beyond(const Sim& sim, const Fighter& fighter);
bool concealed_from(const Sim& sim, Vec3 eye, FighterId fighter);

// Whether a viewer is fooled by a fighter's decoy.
bool sees_decoy(const Sim& sim, FighterId viewer, FighterId of);

}  // namespace qv_sim::game

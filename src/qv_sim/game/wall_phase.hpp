#pragma once

#include <array>

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Carries a fighter that presses into a soft wall through it, if its race can do so. Called after the fighter's step;
// `wish` is where it wanted to go.
void phase_through_wall(Sim& sim, Fighter& fighter, Vec2 wish);

// Whether a fighter could pass each side of its room now, by map::RoomSide.
std::array<bool, 4> phase_sides(const Sim& sim, FighterId fighter);

}  // namespace qv_sim::game

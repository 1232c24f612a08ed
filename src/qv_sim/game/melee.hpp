#pragma once

#include "qv_sim/sim/fwd.hpp"

// Blows hit everybody in an arc in front of the fighter.
namespace qv_sim::game {

void swing_sword(Sim& sim, const Fighter& striker);
void strike_with_firearm(Sim& sim, const Fighter& striker);  // from behind, it brings the target to its knees

// Whether an attacker stands behind a fighter, within `cone` degrees of straight behind its back.
bool is_behind(const Fighter& fighter, Vec3 attacker, float cone);

}  // namespace qv_sim::game

#pragma once

#include "qv_sim/sim/fwd.hpp"

// Blows reach everybody in an arc before the fighter.
namespace qv_sim::game {

void swing_sword(Sim& sim, const Fighter& striker);
void strike_with_firearm(Sim& sim, const Fighter& striker);  // a blow in the back brings to the knees

// Whether an attacker stands behind a fighter, within so many degrees of where its back faces.
bool is_behind(const Fighter& fighter, Vec3 attacker, float cone);

}  // namespace qv_sim::game

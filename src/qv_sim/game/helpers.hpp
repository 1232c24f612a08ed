#pragma once

#include "qv_sim/sim/damage.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/laid.hpp"

// Copies and agents: bodies that an ultimate summons. Copies wander about and fool enemies, agents stay at their
// owner's side. Both shoot.
namespace qv_sim::game {

// Phase. Fires the ordered shots, then moves copies and agents and lets them shoot.
void run_helpers(Sim& sim, TickContext& tick);

// Phase. Removes helpers without health.
void remove_helpers(Sim& sim, TickContext& tick);

// Summons as many as the owner's race gets, evenly spaced around it.
void summon_helpers(Sim& sim, const Fighter& owner, HelperKind kind);
void dismiss_helpers(Sim& sim, FighterId owner, HelperEnd why);

void hit_helper(Sim& sim, Helper& helper, const Cause& cause, std::int32_t amount, Vec3 point);

}  // namespace qv_sim::game

#pragma once

#include "qv_sim/sim/damage.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/laid.hpp"

// Copies and agents: bodies that an ultimate calls. A copy wanders and fools people, an agent stays at its fighter's
// side and shoots.
namespace qv_sim::game {

// Phase. Ordered shots leave; then copies and agents walk and shoot.
void run_helpers(Sim& sim, TickContext& tick);

// Phase. Who has no health left goes.
void remove_helpers(Sim& sim, TickContext& tick);

// As many as the race of their owner calls, evenly round it.
void call_helpers(Sim& sim, const Fighter& owner, HelperKind kind);
void dismiss_helpers(Sim& sim, FighterId owner, HelperEnd why);

void hit_helper(Sim& sim, Helper& helper, const Cause& cause, std::int32_t amount, Vec3 point);

}  // namespace qv_sim::game

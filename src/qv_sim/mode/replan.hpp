#pragma once

#include <expected>

#include "qv_cube/move.hpp"
#include "qv_sim/game/turns.hpp"
#include "qv_sim/mode/plan.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::mode {

// The programme of a battle royale in which a fighter turns a layer. The small Cube is solved anew from there; on a
// larger one the turn is taken back first. What that costs in time is saved by a faster beat, as far as it goes.
std::expected<Plan, game::TurnRefusal> plan_after_turn(const Sim& sim, qv_cube::Move move, Tick from);

}  // namespace qv_sim::mode

#pragma once

#include <expected>

#include "qv_cube/move.hpp"
#include "qv_sim/game/turns.hpp"
#include "qv_sim/mode/plan.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::mode {

// The programme of a battle royale after a fighter turns a layer. The small Cube gets a new solution; on a larger one
// the turn is undone first. A faster beat makes up for the lost time, within limits.
std::expected<Plan, game::TurnRefusal> plan_after_turn(const Sim& sim, qv_cube::Move move, Tick from);

}  // namespace qv_sim::mode

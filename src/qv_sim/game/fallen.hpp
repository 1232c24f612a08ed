#pragma once

#include <optional>

#include "qv_sim/sim/damage.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// In a match of pairs, a fighter at zero health falls instead of dying if its partner stands.
bool can_fall(const Sim& sim, FighterId fighter);
void fall(Sim& sim, FighterId fighter, const Blow& blow);

// Phase. Partners raise the fallen, who die when their time runs out.
void tend_fallen(Sim& sim, TickContext& tick);

// The death of a fallen fighter. The kill belongs to whoever felled it.
void finish(Sim& sim, FighterId fighter, FallenEnd how, std::optional<Cause> cause = std::nullopt);

// Once nobody in a team stands, its fallen die.
void finish_team(Sim& sim, Team team);

}  // namespace qv_sim::game

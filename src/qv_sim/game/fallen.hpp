#pragma once

#include <optional>

#include "qv_sim/sim/damage.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// In a match of pairs, who is brought to zero lies on the floor as long as a partner stands.
bool can_fall(const Sim& sim, FighterId fighter);
void fall(Sim& sim, FighterId fighter, const Blow& blow);

// Phase. Partners raise the fallen, or their term runs out.
void tend_fallen(Sim& sim, TickContext& tick);

// The death of a fallen fighter. The kill belongs to whoever felled it.
void finish(Sim& sim, FighterId fighter, FallenEnd how, std::optional<Cause> cause = std::nullopt);

// When the last of a team is down, all of it dies.
void finish_team(Sim& sim, Team team);

}  // namespace qv_sim::game

#pragma once

#include "qv_sim/sim/damage.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. Fighters without health fall or die, in order of number.
void settle_deaths(Sim& sim, TickContext& tick);

// Ends a life: credits the kill, stops whatever the fighter was doing and drops its belongings.
void kill(Sim& sim, FighterId fighter, const Blow& blow);

// Nobody who dies or falls keeps a shield, an aura or an ultimate.
void stop_powers(Sim& sim, FighterId fighter);

// Who gets the credit for a kill; no_fighter if nobody does.
FighterId credited_fighter(const Sim& sim, FighterId victim, const Cause& cause);

}  // namespace qv_sim::game

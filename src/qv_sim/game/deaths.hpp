#pragma once

#include "qv_sim/sim/damage.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. Who has no health left falls or dies, by number.
void settle_deaths(Sim& sim, TickContext& tick);

// Ends a life: the kill is credited, what the fighter held and did ends, its belongings drop.
void kill(Sim& sim, FighterId fighter, const Blow& blow);

// Nobody who dies or falls keeps a shield, an aura or an ultimate.
void stop_powers(Sim& sim, FighterId fighter);

// Whose kill it would be; no_fighter for nobody's.
FighterId credited(const Sim& sim, FighterId victim, const Cause& cause);

}  // namespace qv_sim::game

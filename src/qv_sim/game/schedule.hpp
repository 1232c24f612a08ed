#pragma once

#include <cstdint>

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// A new timer replaces the one with the same number.
void set_timer(Sim& sim, std::uint32_t number, Tick due, Tick period = 0);
void schedule_respawn(Sim& sim, FighterId fighter, Tick due, Tick period = 0);

// Phase. Timers, the end of the match, the forecast, the twists of the next tick, the return of the dead.
void run_schedule(Sim& sim, TickContext& tick);

}  // namespace qv_sim::game

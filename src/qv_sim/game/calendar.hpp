#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. Carries out the turns, blackouts, announcements and warnings that are due.
void run_calendar(Sim& sim, TickContext& tick);

// Reports the announcements and warnings of the current tick.
void announce(Sim& sim);

// Works out which event players are told to expect next.
void refresh_forecast(Sim& sim);

}  // namespace qv_sim::game

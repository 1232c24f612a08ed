#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. Turns, darkens, announces and warns what is due. A completed turn carries all that lies in the layer.
void run_calendar(Sim& sim, TickContext& tick);

// What the calendar tells at the present tick: announcements and warnings.
void announce(Sim& sim);

// What the players are told is next.
void refresh_forecast(Sim& sim);

}  // namespace qv_sim::game

#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. Announces, warns, turns and darkens what is due. A completed turn carries all that lies in the layer.
void run_calendar(Sim& sim, TickContext& tick);

// What the players are told is next.
void refresh_forecast(Sim& sim);

}  // namespace qv_sim::game

#include "qv_sim/game/calendar.hpp"

namespace qv_sim::game {

void run_calendar(Sim&, TickContext&) {}

}  // namespace qv_sim::game

#include "qv_sim/game/schedule.hpp"

namespace qv_sim::game {

void run_schedule(Sim&, TickContext&) {}

}  // namespace qv_sim::game

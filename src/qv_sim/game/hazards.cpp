#include "qv_sim/game/hazards.hpp"

namespace qv_sim::game {

void run_hazards(Sim&, TickContext&) {}

}  // namespace qv_sim::game

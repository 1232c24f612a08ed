#include "qv_sim/game/hazards.hpp"

#include "qv_sim/game/held.hpp"

namespace qv_sim::game {

void run_hazards(Sim& sim, TickContext&) { work_abilities(sim); }

}  // namespace qv_sim::game

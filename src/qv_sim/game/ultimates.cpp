#include "qv_sim/game/ultimates.hpp"

namespace qv_sim::game {

void run_ultimates(Sim&, TickContext&) {}

}  // namespace qv_sim::game

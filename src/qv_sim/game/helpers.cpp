#include "qv_sim/game/helpers.hpp"

namespace qv_sim::game {

void run_helpers(Sim&, TickContext&) {}
void remove_helpers(Sim&, TickContext&) {}

}  // namespace qv_sim::game

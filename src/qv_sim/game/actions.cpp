#include "qv_sim/game/actions.hpp"

namespace qv_sim::game {

void run_actions(Sim&, TickContext&) {}

}  // namespace qv_sim::game

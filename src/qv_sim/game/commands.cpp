#include "qv_sim/game/commands.hpp"

namespace qv_sim::game {

void take_commands(Sim&, TickContext&) {}

}  // namespace qv_sim::game

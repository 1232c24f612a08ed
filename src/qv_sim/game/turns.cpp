#include "qv_sim/game/turns.hpp"

namespace qv_sim::game {

void end_player_turn(Sim&, TickContext&) {}

}  // namespace qv_sim::game

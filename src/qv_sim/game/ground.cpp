#include "qv_sim/game/ground.hpp"

namespace qv_sim::game {

void tick_ground(Sim&, TickContext&) {}

}  // namespace qv_sim::game

#include "qv_sim/game/held.hpp"

namespace qv_sim::game {

void tick_held(Sim&, TickContext&) {}

}  // namespace qv_sim::game

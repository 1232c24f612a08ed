#include "qv_sim/game/waves.hpp"

namespace qv_sim::game {

void tick_waves(Sim&, TickContext&) {}

}  // namespace qv_sim::game

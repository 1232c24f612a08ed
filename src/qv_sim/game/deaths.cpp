#include "qv_sim/game/deaths.hpp"

namespace qv_sim::game {

void settle_deaths(Sim&, TickContext&) {}

}  // namespace qv_sim::game

#include "qv_sim/game/fallen.hpp"

namespace qv_sim::game {

void tend_fallen(Sim&, TickContext&) {}

}  // namespace qv_sim::game

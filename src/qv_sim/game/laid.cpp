#include "qv_sim/game/laid.hpp"

namespace qv_sim::game {

void expire_laid(Sim&, TickContext&) {}

}  // namespace qv_sim::game

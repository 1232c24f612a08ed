#include "qv_sim/game/grenades.hpp"

namespace qv_sim::game {

void fly_grenades(Sim&, TickContext&) {}

}  // namespace qv_sim::game

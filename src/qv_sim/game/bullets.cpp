#include "qv_sim/game/bullets.hpp"

namespace qv_sim::game {

void fly_bullets(Sim&, TickContext&) {}

}  // namespace qv_sim::game

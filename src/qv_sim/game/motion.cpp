#include "qv_sim/game/motion.hpp"

namespace qv_sim::game {

void move_fighters(Sim&, TickContext&) {}

}  // namespace qv_sim::game

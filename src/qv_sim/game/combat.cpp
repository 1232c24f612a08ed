#include "qv_sim/game/combat.hpp"

namespace qv_sim::game {

void run_attacks(Sim&, TickContext&) {}

}  // namespace qv_sim::game

#include "qv_sim/game/damage.hpp"

namespace qv_sim::game {

void apply_damage(Sim&, TickContext&) {}

}  // namespace qv_sim::game

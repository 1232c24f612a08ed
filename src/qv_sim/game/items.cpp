#include "qv_sim/game/items.hpp"

namespace qv_sim::game {

void tick_items(Sim&, TickContext&) {}
void carry_out_drops(Sim&, TickContext&) {}

}  // namespace qv_sim::game

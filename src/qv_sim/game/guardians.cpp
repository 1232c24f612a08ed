#include "qv_sim/game/guardians.hpp"

namespace qv_sim::game {

void bring_out_guardians(Sim&, TickContext&) {}
void think_guardians(Sim&, TickContext&) {}
void walk_guardians(Sim&, TickContext&) {}
void fight_guardians(Sim&, TickContext&) {}
void wound_guardians(Sim&, TickContext&) {}
void bury_guardians(Sim&, TickContext&) {}

}  // namespace qv_sim::game

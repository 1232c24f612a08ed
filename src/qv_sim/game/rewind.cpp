#include "qv_sim/game/rewind.hpp"

namespace qv_sim::game {

void clamp_lags(Sim&, TickContext&) {}
void store_poses(Sim&, TickContext&) {}

}  // namespace qv_sim::game

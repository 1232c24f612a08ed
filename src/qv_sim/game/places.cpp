#include "qv_sim/game/places.hpp"

namespace qv_sim::game {

void update_places(Sim&, TickContext&) {}

}  // namespace qv_sim::game

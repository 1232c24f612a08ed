#pragma once

#include <vector>

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

struct Roster;

// A room for every fighter: of its race's face while there is one, else any room that is left.
std::vector<Room> start_rooms(const Sim& sim, const Roster& roster);

}  // namespace qv_sim::game

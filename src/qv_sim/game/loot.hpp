#pragma once

#include <vector>

#include "qv_sim/config/kinds.hpp"
#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/items.hpp"

namespace qv_sim::game {

// Lays the first items of a match, as its game type and the size of its Cube want them.
void lay_loot(Sim& sim);

// Two different firearms for a room, with these rounds by firearm kind from the pistol on. A room always draws the
// same.
std::vector<PutItem> room_firearms(const Sim& sim, Room room, const std::array<std::uint32_t, 5>& rounds);

}  // namespace qv_sim::game

#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "qv_sim/config/kinds.hpp"
#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/items.hpp"

namespace qv_sim::game {

// Places the initial items of a match, depending on its game mode and the size of its Cube.
void lay_loot(Sim& sim);

// Where things of a kind lie in a room: medkits and firearms at places of their own, a grenade beside the firearm.
Vec3 item_place(const Sim& sim, Room room, config::ItemKind kind);

// Two different firearms for a room, drawn from the seed, so that a room always gets the same ones. `rounds` is by
// firearm, from the pistol on.
std::vector<PutItem> room_firearms(const Sim& sim, Room room, const std::array<std::uint32_t, 5>& rounds);

}  // namespace qv_sim::game

#pragma once

#include <cstdint>

#include "qv_sim/config/kinds.hpp"
#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/items.hpp"

namespace qv_sim::game {

// Phase. Items expire, come back and are picked up.
void tick_items(Sim& sim, TickContext& tick);

// Phase. Carries out the drop orders of this tick, including those added on the way.
void carry_out_drops(Sim& sim, TickContext& tick);

// Gives the item the next free number.
ItemId put_on_floor(Sim& sim, config::ItemKind kind, std::uint32_t amount, Vec3 point);

// Removes an item and its timer. If it came with the map, another may take its place later.
void take_from_floor(Sim& sim, ItemId number);
// Takes a part of an item. The rest stays until a full one replaces it.
void take_part_from_floor(Sim& sim, ItemId number, std::uint32_t amount);

}  // namespace qv_sim::game

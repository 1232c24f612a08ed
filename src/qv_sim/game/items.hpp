#pragma once

#include <cstdint>

#include "qv_sim/config/kinds.hpp"
#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/items.hpp"

namespace qv_sim::game {

// Phase. Items vanish, come back and are taken.
void tick_items(Sim& sim, TickContext& tick);

// Phase. What this tick left to put down lies on the floor, until no order is left.
void carry_out_drops(Sim& sim, TickContext& tick);

// Under the next free number.
ItemId put_on_floor(Sim& sim, config::ItemKind kind, std::uint32_t amount, Vec3 point);

// It is gone, with its timer; its place in the map may get another one later.
void take_from_floor(Sim& sim, ItemId number);
// What is left of it lies on, until its place in the map gets a whole one.
void take_part_from_floor(Sim& sim, ItemId number, std::uint32_t amount);

}  // namespace qv_sim::game

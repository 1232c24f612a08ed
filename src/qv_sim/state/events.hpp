#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "qv_base/table.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/state/soundness.hpp"

namespace qv_sim::state {

// What lies about, as the network numbers it. Swords never do, so a medkit takes their number.
inline constexpr std::uint8_t no_item_code = 255;
inline constexpr qv_base::Table<config::ItemKind, std::uint8_t> item_codes{{no_item_code, 1, 2, 3, 4, 5, 0, 6}};

// At most 127 bytes.
void write_event(const Event& event, std::vector<std::uint8_t>& out);

// All or nothing. Fighters, rooms and moves are those of a match with these limits.
std::optional<std::vector<Event>> read_events(std::span<const std::uint8_t> bytes, const Limits& limits);

// Whether the player of this fighter is told, if it may know. It is not when its own copy of the match finds out by
// itself.
bool goes_to(const Event& event, FighterId fighter);

}  // namespace qv_sim::state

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

// The items on the floor, as the network numbers them. Swords never lie there, so a medkit has their number.
inline constexpr std::uint8_t no_item_code = 255;
inline constexpr qv_base::Table<config::ItemKind, std::uint8_t> item_codes{{no_item_code, 1, 2, 3, 4, 5, 0, 6}};

// Appends at most 127 bytes.
void write_event(const Event& event, std::vector<std::uint8_t>& out);

// Returns all events, or nothing if one is invalid: fighters, rooms and moves must be within the limits.
std::optional<std::vector<Event>> read_events(std::span<const std::uint8_t> bytes, const Limits& limits);

// Whether an event is sent to the player of this fighter, provided that it may be known there. Events that the player's
// own copy of the match works out are not sent.
bool is_sent_to(const Event& event, FighterId fighter);

}  // namespace qv_sim::state

#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::state {

void write_event(const Event& event, std::vector<std::uint8_t>& out);

// All or nothing; rooms must be rooms of a Cube of this size.
std::optional<std::vector<Event>> read_events(std::span<const std::uint8_t> bytes, std::uint8_t size);

// Whether an event is the business of this fighter's player, wherever it happened.
bool goes_to(const Event& event, FighterId fighter);

}  // namespace qv_sim::state

#pragma once

#include <cstdint>
#include <optional>

#include "qv_sim/arena/arena.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// The current in Server Rooms, which runs from quarter to quarter: reports its changes and hurts guests on live
// tracks.
void run_tracks(Sim& sim);

// What the tracks of a quarter do at a tick, and for how long they have done so. None before the first current.
struct Current {
    TrackState state{};
    Tick since = 0;
};
std::optional<Current> current_at(const Sim& sim, Tick tick, std::uint8_t quarter);

// Quarters are numbered round the room, from its corner along u.
std::uint8_t quarter_of(const Sim& sim, const arena::Zone& track);

}  // namespace qv_sim::game

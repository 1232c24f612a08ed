#pragma once

#include <optional>

#include "qv_sim/game/trace.hpp"
#include "qv_sim/movement/flight.hpp"

namespace qv_sim::game {

enum class FlightEnd : std::uint8_t { none, bounced, rests };
struct FlightStep {
    FlightEnd end = FlightEnd::none;
    Struck struck = {};
    Vec3 normal = {};  // of what it met
};

// One tick of a grenade. `shown`: for the preview of a throw, in which only walls and floors deflect it.
FlightStep advance_flight(const Sim& sim, movement::Flight& flight, const TraceRules& rules, bool shown = false);

}  // namespace qv_sim::game

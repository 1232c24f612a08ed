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

// One tick of a grenade. On the way that a throw shows beforehand only walls and floors turn it aside.
FlightStep fly_on(const Sim& sim, movement::Flight& flight, const TraceRules& rules, bool shown = false);

}  // namespace qv_sim::game

#pragma once

#include "qv_sim/config/units.hpp"
#include "qv_sim/sim/event.hpp"

namespace qv_show {

// An event and its tick.
struct TimedEvent {
    qv_sim::sim::Tick tick = 0;
    qv_sim::sim::Event event;
};

// Damage over time, as from darkness, takes less than one HP at a time, and nobody reacts to it.
inline bool is_blow(const qv_sim::sim::Damaged& harm) { return harm.amount >= qv_sim::config::health_per_hp; }

}  // namespace qv_show

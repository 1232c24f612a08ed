#pragma once

#include "qv_sim/config/units.hpp"
#include "qv_sim/sim/event.hpp"

namespace qv_show {

// An event, and when it was.
struct Happened {
    qv_sim::sim::Tick tick = 0;
    qv_sim::sim::Event event;
};

// Harm by the tick, as of the dark, takes less than a point at a time: nobody is struck by it.
inline bool is_blow(const qv_sim::sim::Damaged& harm) { return harm.amount >= qv_sim::config::health_per_hp; }

}  // namespace qv_show

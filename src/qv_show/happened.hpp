#pragma once

#include "qv_sim/sim/event.hpp"

namespace qv_show {

// An event, and when it was.
struct Happened {
    qv_sim::sim::Tick tick = 0;
    qv_sim::sim::Event event;
};

}  // namespace qv_show

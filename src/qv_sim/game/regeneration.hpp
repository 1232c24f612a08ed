#pragma once

#include <cstdint>

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Health that comes back by itself. Every rate has its own period, so all are kept as so many parts of a hundredth a
// tick, with the same `parts` to a hundredth.
struct RegenerationNumbers {
    std::uint32_t parts = 1;
    std::uint32_t anywhere = 0;
    std::uint32_t at_home = 0;
    std::uint32_t calm = 0;   // in a Forest without enemies
    std::uint32_t fray = 0;   // in a Labyrinth with some
    std::uint32_t water = 0;  // standing in a Lagoon
};
RegenerationNumbers regeneration_numbers(const config::Config& config);

void regenerate(Sim& sim, Fighter& fighter);

}  // namespace qv_sim::game

#pragma once

#include <cstdint>

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Health that comes back by itself. The configured rates have different periods, so all are converted to the same unit
// per tick: a hundredth of an HP divided by `parts`.
struct RegenerationNumbers {
    std::uint32_t parts = 1;
    std::uint32_t anywhere = 0;
    std::uint32_t at_home = 0;
    std::uint32_t calm = 0;   // in a Forest without enemies
    std::uint32_t fray = 0;   // in a Labyrinth with some
    std::uint32_t water = 0;  // standing in the water of a Lagoon
};
RegenerationNumbers regeneration_numbers(const config::Config& config);

void regenerate(Sim& sim, Fighter& fighter);

}  // namespace qv_sim::game

#pragma once

#include <span>
#include <vector>

#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/setup.hpp"

namespace qv_sim::game {

// A room for every fighter: on its race's face if the match has one, else any room that is left.
std::vector<Room> start_rooms(const MatchSetup& setup, const map::FaceBiomes& faces,
                              std::span<const config::Race> races);

}  // namespace qv_sim::game

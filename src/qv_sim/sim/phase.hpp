#pragma once

#include <cstdint>

namespace qv_sim::sim {

// The course of a match. `fight` is the whole of a match whose rooms stay lit.
enum class MatchPhase : std::uint8_t { scramble, solving, fight, blackout, final_room, sudden_death };

}  // namespace qv_sim::sim

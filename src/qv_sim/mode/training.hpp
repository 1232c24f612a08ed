#pragma once

#include <cstdint>
#include <vector>

#include "qv_sim/config/kinds.hpp"
#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/ids.hpp"

// A shooting range: weapons, grenades, mannequins of every race and a guardian that stands still.
namespace qv_sim::mode {

inline constexpr Tick training_respawn_time = 600;        // until a mannequin or the guardian stands again
inline constexpr sim::FighterId training_guardian = 100;  // the guardian's number among the returns; no fighter has it

// The player, then twenty mannequins, at least one of every race.
std::vector<config::Race> training_races(config::Race player, std::uint64_t seed);

}  // namespace qv_sim::mode

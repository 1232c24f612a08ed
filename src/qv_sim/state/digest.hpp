#pragma once

#include <cstdint>
#include <string>

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::state {

// A hash of everything that later ticks depend on. Matches that were stepped alike have equal digests at every tick;
// the first tick that differs shows when two of them diverged.
std::uint64_t digest(const Sim& sim);

// The first field in which two matches differ, like "fighters[3].motion.position.x: 1.5, 1.25"; empty when none does.
std::string first_difference(const Sim& a, const Sim& b);

}  // namespace qv_sim::state

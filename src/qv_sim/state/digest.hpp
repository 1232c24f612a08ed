#pragma once

#include <cstdint>
#include <string>

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::state {

// One number for all that later ticks depend on. Matches that were stepped alike have equal digests at every tick; the
// first tick that differs tells where two of them parted.
std::uint64_t digest(const Sim& sim);

// Where two matches part: "fighters[3].motion.position.x: 1.5, 1.25"; empty when their digests are equal for a reason.
std::string first_difference(const Sim& a, const Sim& b);

}  // namespace qv_sim::state

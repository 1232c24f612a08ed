#pragma once

#include <cstdint>

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::state {

// One number for all that later ticks depend on. Matches that were stepped alike have equal digests at every tick; the
// first tick that differs tells where two of them parted.
std::uint64_t digest(const Sim& sim);

}  // namespace qv_sim::state

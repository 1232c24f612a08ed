#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// An instant shot that passes through bodies; only walls and shields stop it.
void fire_beam(Sim& sim, const Fighter& shooter, std::uint32_t shot, Vec3 from, Vec3 direction);

}  // namespace qv_sim::game

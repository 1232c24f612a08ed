#pragma once

#include <cstdint>

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Keeps the poses of the last `depth` ticks from now on.
void set_rewind_depth(Sim& sim, std::uint8_t depth);

// Lag compensation: puts everybody but the shooter where they stood `ticks` ago, until end_rewind() restores them.
void rewind_to(Sim& sim, FighterId shooter, std::uint8_t ticks);
void end_rewind(Sim& sim);

// Phases. Clamps the lags to what is stored, and stores the poses of this tick.
void clamp_lags(Sim& sim, TickContext& tick);
void store_poses(Sim& sim, TickContext& tick);

}  // namespace qv_sim::game

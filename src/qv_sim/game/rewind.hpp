#pragma once

#include <cstdint>

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Remembers so many ticks from now on.
void keep_rewind(Sim& sim, std::uint8_t depth);

// Everybody but the shooter stands where it stood so many ticks ago, until present() brings them back.
void rewind_to(Sim& sim, FighterId shooter, std::uint8_t ticks);
void present(Sim& sim);

// Phases: nobody sees further back than is remembered; the poses of this tick are kept.
void clamp_lags(Sim& sim, TickContext& tick);
void store_poses(Sim& sim, TickContext& tick);

}  // namespace qv_sim::game

#pragma once

#include <cstdint>

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// One tick of doses, exposure and the sound of the counters.
void tick_radiation(Sim& sim);

// A charged shot that hits irradiates, each fighter once.
void spend_charged_shot(Sim& sim, std::uint32_t shot, FighterId shooter, FighterId target);
bool is_irradiated(const Sim& sim, FighterId fighter);  // and so does not regenerate

}  // namespace qv_sim::game

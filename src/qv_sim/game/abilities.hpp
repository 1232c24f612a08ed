#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. Scans and rings run out.
void expire_abilities(Sim& sim, TickContext& tick);

// The ability key. run_actions calls it every tick, pressed or not.
void use_ability(Sim& sim, TickContext& tick, FighterId fighter, bool pressed);

// Auras heal and rings grow. run_hazards calls it last.
void tick_abilities(Sim& sim);

enum class Interruption : std::uint8_t {
    replaced,
    out_of_play,
    soft,  // out of stamina: a shield closes in its own time
};
void interrupt_ability(Sim& sim, FighterId fighter, Interruption why);

}  // namespace qv_sim::game

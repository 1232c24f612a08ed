#pragma once

#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. Scans and rings run out.
void tick_held(Sim& sim, TickContext& tick);

// The only writer of Fighter::held.
void set_held(Sim& sim, FighterId fighter, const Held& held);

enum class Interruption : std::uint8_t {
    replaced,
    out_of_play,
    soft,  // out of stamina: a shield closes in its own time
};
void interrupt_ability(Sim& sim, FighterId fighter, Interruption why);

// The ability key; run_actions asks for it in every tick, pressed or not.
void use_ability(Sim& sim, TickContext& tick, FighterId fighter, bool pressed);

}  // namespace qv_sim::game

#pragma once

#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/laid.hpp"

namespace qv_sim::game {

// Phase. Removes what ends in this tick.
void expire_laid(Sim& sim, TickContext& tick);

// Applies an effect to a fighter or renews the one that it has from the same source.
void apply_effect(Sim& sim, FighterId source, FighterId fighter, EffectKind kind, float value, Tick duration);
void remove_effects(Sim& sim, FighterId source, FighterId fighter, EffectKind kind);
void refresh_factors(Laid& laid, FighterId fighter);

// Replaces the fighter's earlier mark of the same kind.
void put_mark(Laid& laid, const Mark& mark);

// Things that end by themselves.
void lay(Laid& laid, Roots roots);
void lay(Laid& laid, const Eclipse& eclipse);
void lay(Laid& laid, const Tangle& tangle);
void lay(Laid& laid, const Link& link);

// Removes what a fighter's ultimate left in the world, except its helpers.
void clear_laid(Laid& laid, FighterId owner);

// Removes all effects on a fighter and takes it out of every tangle.
void clear_effects(Laid& laid, FighterId fighter);

// Cleans up after a fighter that has left play.
void forget_fighter(Laid& laid, FighterId fighter);

bool has_effect(const Sim& sim, FighterId fighter, EffectKind kind);
const Factors& factors_of(const Sim& sim, FighterId fighter);
bool is_on_knees(const Sim& sim, FighterId fighter);  // by an effect or by a ram

// The nearest pane between two points that stops this fighter's attacks.
struct PaneHit {
    std::uint16_t barrier = 0;
    float distance = 0;
};
std::optional<PaneHit> first_pane(const Sim& sim, Vec3 from, Vec3 to, FighterId attacker);

// The statue that is hit in a fighter's place; null if it has none.
const Statue* statue_of(const Sim& sim, FighterId fighter);

}  // namespace qv_sim::game

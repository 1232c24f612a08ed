#pragma once

#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/laid.hpp"

namespace qv_sim::game {

// Phase. What ends in this tick is gone.
void expire_laid(Sim& sim, TickContext& tick);

// Puts an effect on a fighter or renews the one that it has from the same source.
void put_effect(Sim& sim, FighterId source, FighterId fighter, EffectKind kind, float value, Tick duration);
void remove_effects(Sim& sim, FighterId source, FighterId fighter, EffectKind kind);
void refresh_factors(Laid& laid, FighterId fighter);

// Puts marks of one kind in the place of the fighter's earlier ones.
void put_mark(Laid& laid, const Mark& mark);

// Things that end by themselves.
void lay(Laid& laid, Roots roots);
void lay(Laid& laid, const Eclipse& eclipse);
void lay(Laid& laid, const Tangle& tangle);
void lay(Laid& laid, const Link& link);

// What a fighter's ultimate left in the world; helpers have their own way to go.
void clear_laid(Laid& laid, FighterId owner);

// What others put on a fighter, which is held by nothing any more.
void set_free(Laid& laid, FighterId fighter);

// Whatever names a fighter that left.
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

// Where a fighter is hit: at its statue while it has one.
const Statue* statue_of(const Sim& sim, FighterId fighter);

}  // namespace qv_sim::game

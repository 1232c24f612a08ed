#include "qv_sim/game/laid.hpp"

#include <algorithm>

#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {

void expire_laid(Sim&, TickContext&) {}

bool has_effect(const Sim& sim, FighterId fighter, EffectKind kind) { return factors_of(sim, fighter).has(kind); }

const Factors& factors_of(const Sim& sim, FighterId fighter) { return sim.laid->factors[fighter]; }

const Statue* statue_of(const Sim& sim, FighterId fighter) {
    const auto statue = std::ranges::find(sim.laid->statues, fighter, &Statue::owner);
    return statue == sim.laid->statues.end() ? nullptr : &*statue;
}

}  // namespace qv_sim::game

#include "qv_sim/game/teams.hpp"

#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {

bool are_allies(const Sim& sim, FighterId a, FighterId b) {
    return a != b && sim.team_size > 1 && sim.fighters[a].team == sim.fighters[b].team;
}

bool are_enemies(const Sim& sim, FighterId a, FighterId b) { return a != b && !are_allies(sim, a, b); }

FighterSet allies_of(const Sim& sim, FighterId fighter) {
    FighterSet allies;
    for (const auto& other : sim.fighters)
        if (are_allies(sim, fighter, other.number)) allies.add(other.number);
    return allies;
}

}  // namespace qv_sim::game

#pragma once

#include <initializer_list>

#include "qv_sim/game/body.hpp"
#include "qv_sim/game/trace.hpp"
#include "qv_sim/sim/small_match.hpp"

namespace qv_sim::game {

// A shooter at one side of room 0 who looks along u, and the others in a line in front of it, this many metres away.
inline Sim shooting_range(std::initializer_list<float> distances, config::Biome biome = config::Biome::Forest,
                          config::Race race = config::Race::Humans) {
    auto sim = sim::small_match(distances.size() + 1, biome, race);
    stand(sim, 0, 0, {2, 10});
    FighterId number = 1;
    for (const float distance : distances) stand(sim, number++, 0, {2 + distance, 10});
    return sim;
}

inline void take(Sim& sim, FighterId fighter, config::Weapon weapon, Rounds rounds = {4, 0}) {
    sim.fighters[fighter].in_hand = weapon;
    if (auto* gun = sim.fighters[fighter].gun(weapon)) *gun = rounds;
}

// Aims this high above the feet of another fighter.
inline void aim(Sim& sim, FighterId fighter, FighterId at, float height) {
    const auto& target = sim.fighters[at].motion;
    const Vec3 way = target.position + target.up * height - eyes(sim, sim.fighters[fighter]);
    sim.fighters[fighter].motion.facing = way / length(way);
}

}  // namespace qv_sim::game

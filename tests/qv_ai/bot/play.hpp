#pragma once

#include <memory>
#include <vector>

#include "qv_ai/bot/brain.hpp"
#include "qv_ai/profile/document.hpp"
#include "qv_sim/game/perceive.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/perception.hpp"
#include "qv_sim/sim/small_match.hpp"

namespace qv_ai::bot {

// A small match in bare rooms. Fighters with a pilot play, the others stand still.
struct Play {
    explicit Play(std::size_t fighters, qv_sim::config::Biome biome = qv_sim::config::Biome::Abode,
                  qv_sim::config::Race race = qv_sim::config::Race::Humans)
        : sim(qv_sim::sim::small_match(fighters, biome, race)), brains(fighters), seen(fighters), commands(fighters) {}

    void seat(qv_sim::sim::FighterId fighter, Pilot pilot, std::uint64_t seed = 1) {
        const auto& levels = profile::embedded().base;
        brains[fighter] = brain_for(pilot, sim.config, levels, seed, fighter);
    }

    // Calls `watch` with the first fighter's command after every tick; true ends it.
    template <class Watch>
    bool run_until(float seconds, Watch watch) {
        for (int tick = 0; tick < static_cast<int>(seconds * 60); ++tick) {
            for (std::size_t i = 0; i < brains.size(); ++i) {
                if (!brains[i]) continue;
                qv_sim::game::perceive(sim, static_cast<qv_sim::sim::FighterId>(i), seen[i]);
                commands[i] = brains[i]->think(seen[i], *sim.arena);
            }
            sim.step(commands);
            if (watch(commands[0])) return true;
        }
        return false;
    }
    void run(float seconds) {
        run_until(seconds, [](const auto&) { return false; });
    }

    qv_sim::sim::Fighter& fighter(std::size_t number) { return sim.fighters[number]; }

    qv_sim::sim::Sim sim;
    std::vector<std::unique_ptr<Brain>> brains;
    std::vector<qv_sim::sim::Perception> seen;
    std::vector<qv_sim::sim::Command> commands;
};

}  // namespace qv_ai::bot

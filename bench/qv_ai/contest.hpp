#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "qv_ai/bot/brain.hpp"
#include "qv_sim/config/loader.hpp"
#include "qv_sim/game/perceive.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/perception.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/sim/setup.hpp"
#include "qv_sim/sim/sim.hpp"

// A match that bots play to its end, as the programs in this folder need it.
struct Contest {
    using Seat = std::function<std::unique_ptr<qv_ai::bot::Brain>(const qv_sim::sim::Fighter&)>;

    struct Game {
        qv_sim::config::GameMode mode{};
        std::uint8_t size = 2;
        std::uint8_t team_size = 1;
        std::vector<qv_sim::config::Race> races;  // that play in any case; the first six races fill up the rest
    };

    Contest(const Game& game, std::uint64_t seed, const Seat& seat)
        : sim(*qv_sim::sim::Sim::with_teams({.config = qv_sim::config::shared(),
                                             .seed = seed,
                                             .size = game.size,
                                             .mode = game.mode,
                                             .races = game.races,
                                             .teams = {.team_size = game.team_size}})),
          perceptions(sim.fighters.size()),
          commands(sim.fighters.size()) {
        for (const auto& fighter : sim.fighters) brains.push_back(seat(fighter));
    }

    bool is_over() const { return sim.results || sim.tick >= 100'000; }

    void think() {
        for (std::size_t i = 0; i < brains.size(); ++i) {
            qv_sim::game::perceive(sim, static_cast<qv_sim::sim::FighterId>(i), perceptions[i]);
            commands[i] = brains[i]->think(perceptions[i], *sim.arena);
        }
    }
    // The events of the tick stay in `sim.events` until the next one.
    void step() {
        sim.events.clear();
        sim.step(commands);
    }

    qv_sim::sim::Sim sim;
    std::vector<std::unique_ptr<qv_ai::bot::Brain>> brains;
    std::vector<qv_sim::sim::Perception> perceptions;
    std::vector<qv_sim::sim::Command> commands;
};

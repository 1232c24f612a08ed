#pragma once

#include <variant>
#include <vector>

#include "qv_sim/config/loader.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/results.hpp"
#include "qv_sim/sim/setup.hpp"
#include "qv_sim/sim/sim.hpp"

// Whole matches of every game mode, in which nobody does more than a test says.
namespace qv_sim::sim {

inline Sim match(config::GameMode mode, int size = 2, std::uint64_t seed = 1) {
    return *Sim::with_teams(
        {.config = config::shared(), .seed = seed, .size = static_cast<std::uint8_t>(size), .mode = mode});
}

inline const Results* idle_until(Sim& sim, Tick tick) {
    const std::vector<Command> nothing(sim.fighters.size());
    const Results* results = nullptr;
    while (sim.tick < tick && !results) results = sim.step(nothing);
    return results;
}

template <class T>
std::vector<T> events(const Sim& sim) {
    std::vector<T> found;
    for (const auto& event : sim.events)
        if (const auto* it = std::get_if<T>(&event)) found.push_back(*it);
    return found;
}

}  // namespace qv_sim::sim

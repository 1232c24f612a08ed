#pragma once

#include <cstddef>
#include <variant>
#include <vector>

#include "qv_sim/config/kinds.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::sim {

// For tests of single rules: a match on the Cube 2×2×2 with the built-in configuration, bare rooms and all lights on.
// No game mode runs it. Every fighter is alone in its team, stands in the middle of the room of its number, looks along
// u, and has full health, full stamina and a pistol in hand. Health does not come back in the first three seconds.
Sim small_match(std::size_t fighters, config::Biome biome = config::Biome::Forest,
                config::Race race = config::Race::Humans);

// Puts a fighter at (u, v) of a room, on the ground.
void stand(Sim& sim, FighterId fighter, Room room, Vec2 at);

// Plays some ticks, in which one fighter carries out the command and the others do nothing.
void act(Sim& sim, FighterId fighter, const Command& command, int ticks = 1);

// Plays some ticks, in which nobody does anything.
void idle(Sim& sim, int ticks);

// All events of one kind so far.
template <class Kind>
std::vector<Kind> events_of(const Sim& sim) {
    std::vector<Kind> found;
    for (const auto& event : sim.events)
        if (const auto* of_kind = std::get_if<Kind>(&event)) found.push_back(*of_kind);
    return found;
}

}  // namespace qv_sim::sim

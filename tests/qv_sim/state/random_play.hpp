#pragma once

#include <optional>
#include <vector>

#include "qv_sim/config/loader.hpp"
#include "qv_sim/rng/stream.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/setup.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::state {

inline Sim match_of(config::GameMode mode, std::uint64_t seed, std::uint8_t size = 2, std::uint8_t team_size = 1) {
    return *Sim::with_teams(
        {.config = config::shared(), .seed = seed, .size = size, .mode = mode, .teams = {.team_size = team_size}});
}

// The way to somebody else in the same room.
inline std::optional<Vec3> way_to_another(const Sim& sim, std::size_t fighter) {
    const auto& self = sim.fighters[fighter];
    for (std::size_t i = 1; i < sim.fighters.size(); ++i) {
        const auto& other = sim.fighters[(fighter + i) % sim.fighters.size()];
        if (other.is_standing() && other.room == self.room) return other.motion.position - self.motion.position;
    }
    return std::nullopt;
}

// Everybody runs about, shoots at whoever is near, and presses every key now and then. What they do follows from the
// match alone, so that a copy of it can be played on in the same way.
inline std::vector<Command> random_commands(const Sim& sim) {
    std::vector<Command> commands(sim.fighters.size());
    for (std::size_t i = 0; i < commands.size(); ++i) {
        const auto steady = rng::Stream::seeded(sim.seed, sim.tick / 40, static_cast<std::uint8_t>(i));
        auto forty_tick_stream = steady;
        auto tick_stream = rng::Stream::seeded(sim.seed, sim.tick + 1'000'000, static_cast<std::uint8_t>(i));
        const auto coordinate = [&] { return 2 * forty_tick_stream.unit() - 1; };
        const auto pressed = [&](std::uint32_t once_in) { return tick_stream.below(once_in) == 0; };
        auto& command = commands[i];
        command.wish = {coordinate() / 2, 1};
        const Vec3 anywhere{coordinate(), coordinate(), coordinate()};
        command.look = way_to_another(sim, i).value_or(anywhere);
        command.fire = forty_tick_stream.below(2) == 0;
        command.crouch = forty_tick_stream.below(8) == 0;
        command.jump = pressed(50);
        command.reload = pressed(60);
        if (pressed(60)) command.weapon = static_cast<std::uint8_t>(tick_stream.below(7));
        command.ability = static_cast<config::Ability>(i % config::ability_count);
        command.use_ability = pressed(100);
        command.ultimate = pressed(60);
        command.grenade = pressed(150);
        command.strike = pressed(120);
        command.wave = pressed(200);
        if (pressed(400)) command.twist = qv_cube::Move{0, static_cast<std::uint8_t>(tick_stream.below(3)), 1};
    }
    return commands;
}

inline void play(Sim& sim, int ticks) {
    for (; ticks > 0; --ticks) sim.step(random_commands(sim));
}

// Plays on as the copy that the player of fighter 0 has.
inline void play_copy(Sim& sim, int ticks) {
    for (; ticks > 0; --ticks) sim.step_replica(0, random_commands(sim)[0]);
}

}  // namespace qv_sim::state

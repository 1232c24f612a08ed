#include "qv_sim/game/labyrinth.hpp"

#include <algorithm>
#include <cmath>
#include <limits>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/damage.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {
namespace {

using config::Biome;

Vec3 along_floor(Vec3 v, Vec3 up) { return v - up * dot(v, up); }

// Counts how long a fighter has run straight. Returns its heading, or none if it is not running.
std::optional<Vec3> track_straight_run(const Sim& sim, const Fighter& fighter, LabyrinthState& state) {
    const auto& maze = sim.config->biomes.labyrinth;
    const Vec3 velocity = along_floor(fighter.motion.velocity, fighter.motion.up);
    const float speed = length(velocity);
    const bool runs = fighter.is_standing() && is_host(sim, fighter, Biome::Labyrinth) && is_at_home(sim, fighter) &&
                      speed > maze.run_share * sim.config->fighter.run_speed;
    if (!runs) {
        state.run = 0;
        state.heading = {};
        return std::nullopt;
    }
    const Vec3 heading = velocity / speed;
    if (state.run > 0 && dot(heading, state.heading) >= geom::sin_cos_deg(maze.run_turn).cos) {
        state.run = qv_base::add_ticks(state.run, 1);
    } else {
        state.run = 1;
        state.heading = heading;
    }
    return heading;
}

bool can_be_rammed(const Sim& sim, const Fighter& rammer, const Fighter& target) {
    return target.is_standing() && target.room == rammer.room && are_enemies(sim, rammer.number, target.number) &&
           !is_at_home(sim, target) && !sim.biomes->labyrinth[target.number].rammed_in;
}

Fighter* find_ram_target(Sim& sim, const Fighter& rammer, Vec3 heading) {
    const auto& maze = sim.config->biomes.labyrinth;
    const auto& body = sim.config->fighter;
    const float cone = geom::sin_cos_deg(maze.ram_cone).cos;
    Fighter* nearest = nullptr;
    float least = std::numeric_limits<float>::infinity();
    for (auto& target : sim.fighters) {
        if (!can_be_rammed(sim, rammer, target)) continue;
        const Vec3 way = target.motion.position - rammer.motion.position;
        const Vec3 across = along_floor(way, rammer.motion.up);
        const float away = length(across);
        const bool in_way = std::abs(dot(way, rammer.motion.up)) <= body.capsule_height &&
                            away <= maze.ram_reach + 2 * body.capsule_radius && dot(across, heading) >= cone * away;
        if (!in_way || !(away < least)) continue;
        nearest = &target;
        least = away;
    }
    return nearest;
}

void ram(Sim& sim, const Fighter& rammer, const Fighter& target) {
    const auto& maze = sim.config->biomes.labyrinth;
    auto& state = sim.biomes->labyrinth[target.number];
    state.rammed_in = target.room;
    state.knees_until = qv_base::add_ticks(sim.tick, maze.knees_time);
    sim.events.push_back(Rammed{target.number, rammer.number});
    sim.damage.push_back({.target = target.number,
                          .amount = hundredths(maze.ram_damage),
                          .from = eyes(sim, rammer),
                          .cause = by_ram(rammer.number)});
}

}  // namespace

void ram_guests(Sim& sim) {
    auto& states = sim.biomes->labyrinth;
    for (const auto& fighter : sim.fighters) {
        auto& state = states[fighter.number];
        if (!fighter.is_alive()) state = {};
        if (state.rammed_in && *state.rammed_in != fighter.room) state.rammed_in.reset();
    }
    for (const auto& fighter : sim.fighters) {
        auto& state = states[fighter.number];
        const auto heading = track_straight_run(sim, fighter, state);
        if (!heading || state.run < sim.config->biomes.labyrinth.ram_run) continue;
        const auto* target = find_ram_target(sim, fighter, *heading);
        if (!target) continue;
        ram(sim, fighter, *target);
        state.run = 0;
        state.heading = {};
    }
}

void sense_enemies(Sim& sim) {
    auto& sensed = sim.biomes->sensed;
    sensed.clear();
    const float range = sim.config->biomes.labyrinth.sense_range;
    for (const auto& fighter : sim.fighters) {
        if (!fighter.is_alive() || !is_host(sim, fighter, Biome::Labyrinth) || !is_at_home(sim, fighter)) continue;
        for (const auto& other : sim.fighters)
            if (other.is_alive() && are_enemies(sim, fighter.number, other.number) &&
                distance(eyes(sim, fighter), middle(sim, other)) < range)
                sensed.push_back({fighter.number, other.number});
    }
}

}  // namespace qv_sim::game

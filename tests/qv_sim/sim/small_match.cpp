#include "qv_sim/sim/small_match.hpp"

#include <array>
#include <map>
#include <vector>

#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/loader.hpp"
#include "qv_sim/game/stamina.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/command.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/numbers.hpp"
#include "qv_sim/sim/site.hpp"
#include "qv_sim/worldgen/rooms.hpp"

namespace qv_sim::sim {
namespace {

// Building rooms takes longer than the tests that use them.
std::shared_ptr<const arena::Arena> bare_rooms(config::Biome biome) {
    static std::map<config::Biome, std::shared_ptr<const arena::Arena>> built;
    auto& arena = built[biome];
    if (arena) return arena;
    const auto& config = *config::shared();
    std::vector<worldgen::Room> rooms;
    for (int room = 0; room < qv_cube::room_count(2); ++room)
        rooms.push_back(worldgen::furnish_room(2, config, Room(room), biome, {}));
    return arena = worldgen::make_arena(2, config, std::move(rooms));
}

}  // namespace

Sim small_match(std::size_t fighters, config::Biome biome, config::Race race) {
    Sim sim;
    sim.config = config::shared();
    sim.numbers = std::make_shared<const Numbers>(*sim.config);
    sim.arena = bare_rooms(biome);
    for (Room room = 0; room < qv_cube::room_count(2); ++room) sim.lit.add(room);

    sim.fighters.resize(fighters);
    sim.laid->factors.resize(fighters);
    sim.laid->drain_rests.resize(fighters);
    sim.biomes->radiation.cores.resize(24);
    sim.biomes->radiation.exposures.resize(fighters);
    sim.biomes->radiation.geiger.resize(fighters);
    sim.biomes->garden.resize(fighters);
    sim.biomes->labyrinth.resize(fighters);
    for (std::size_t i = 0; i < fighters; ++i) {
        auto& fighter = sim.fighters[i];
        fighter.number = FighterId(i);
        fighter.team = Team(i);
        fighter.race = race;
        fighter.in_play = true;
        fighter.full_health = fighter.health =
            static_cast<std::int32_t>(sim.config->fighter.max_health) * config::health_per_hp;
        fighter.hurt_at = 0;
        fighter.stamina = sim.numbers->stamina->full;
        fighter.in_hand = config::Weapon::Pistol;
        fighter.guns[0] = Rounds{game::firearm(sim, config::Weapon::Pistol).magazine, 0};
        stand(sim, fighter.number, Room(i), {10, 10});
    }
    return sim;
}

void stand(Sim& sim, FighterId number, Room room, Vec2 at) {
    const auto here = site(sim);
    auto& fighter = sim.fighters[number];
    auto& motion = fighter.motion;
    motion = {};
    motion.position = arena::floor_point(here, room, at);
    motion.up = geom::up_at(sim.arena->shape, motion.position);
    const Vec3 ahead = arena::floor_point(here, room, {at.x + 0.5f, at.y}) - motion.position;
    motion.facing = geom::frame_basis(motion.up, ahead).forward;
    motion.grounded = motion.grounded_before = true;
    fighter.room = room;
}

void act(Sim& sim, FighterId fighter, const Command& command, int ticks) {
    std::vector<Command> commands(sim.fighters.size());
    commands[fighter] = command;
    for (int i = 0; i < ticks; ++i) sim.step(commands);
}

void idle(Sim& sim, int ticks) {
    const std::vector<Command> commands(sim.fighters.size());
    for (int i = 0; i < ticks; ++i) sim.step(commands);
}

}  // namespace qv_sim::sim

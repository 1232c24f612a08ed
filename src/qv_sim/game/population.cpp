#include "qv_sim/game/population.hpp"

#include <limits>

#include "qv_base/invariant.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/units.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/calendar.hpp"
#include "qv_sim/game/cube_drive.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/game/items.hpp"
#include "qv_sim/game/loot.hpp"
#include "qv_sim/game/stamina.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/mode/rules.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/numbers.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"
#include "qv_sim/sim/tick.hpp"

namespace qv_sim::game {

namespace {

void give_loadout(const config::WeaponsConfig& weapons, Fighter& fighter) {
    for (const auto weapon : weapons.starting_firearms) {
        qv_base::invariant(weapon != config::Weapon::Sword, "Loadout::with_gun: the sword has no rounds");
        const auto* firearm = weapons.firearm(weapon);
        *fighter.gun(weapon) = Rounds{firearm ? firearm->magazine : 0, 0};
    }
    if (!weapons.starting_firearms.empty()) fighter.in_hand = weapons.starting_firearms.front();
}

void stand(const Sim& sim, const RespawnOrder& order, Fighter& fighter) {
    const auto here = site(sim);
    const float middle = sim.arena->shape.room_size / 2;
    const Vec2 spawn = sim.arena->layouts[order.room].markers[static_cast<std::size_t>(arena::Marker::Spawn)];
    const Stand stand = order.stand.value_or(Stand{spawn, {middle, middle}});
    auto& motion = fighter.motion;
    motion.position = arena::floor_point(here, order.room, stand.at);
    motion.up = geom::up_at(sim.arena->shape, motion.position);
    const Vec3 way = arena::floor_point(here, order.room, stand.facing) - motion.position;
    motion.facing = geom::frame_basis(motion.up, way).forward;
    motion.grounded = motion.grounded_before = true;
    fighter.room = arena::room_under(here, motion.position);
}

void size_lists(Sim& sim) {
    const auto fighters = sim.fighters.size();
    sim.laid->factors.resize(fighters);
    sim.laid->drain_rests.resize(fighters);
    sim.biomes->garden.resize(fighters);
    sim.biomes->labyrinth.resize(fighters);
    sim.biomes->radiation.exposures.resize(fighters);
    sim.biomes->radiation.geiger.resize(fighters);
}

std::int32_t full_health(const config::Config& config) {
    const auto health = std::uint64_t{config.fighter.max_health} * config::health_per_hp;
    qv_base::invariant(health <= std::numeric_limits<std::int32_t>::max(), "health in hundredths fits in i32");
    return static_cast<std::int32_t>(health);
}

}  // namespace

void populate(Sim& sim, const Roster& roster, std::span<const Room> start_rooms) {
    qv_base::invariant(start_rooms.size() == roster.races.size(), "Setup::place: one room per fighter");
    for (std::size_t i = 0; i < roster.races.size(); ++i) {
        Fighter fighter;
        fighter.number = FighterId(i);
        fighter.race = roster.races[i];
        fighter.team = roster.teams[i];
        fighter.conduct = roster.conduct[i];
        fighter.full_health = full_health(*sim.config);
        sim.fighters.push_back(fighter);
    }
    size_lists(sim);
    for (auto& fighter : sim.fighters) {
        const RespawnOrder at_home{.fighter = fighter.number, .room = start_rooms[fighter.number]};
        if (const auto order = mode::rules_of(sim).first_spawn(sim, fighter.number, at_home.room))
            arm(sim, *order);
        else
            stand(sim, at_home, fighter);  // even fighters that come in later need a place
    }
    prepare_rooms(sim);
    lay_loot(sim);
    schedule_twists(sim, 0);
    mode::rules_of(sim).set_up(sim);
    TickContext before_the_first;
    carry_out_drops(sim, before_the_first);
    sim.events.push_back(PhaseChanged{mode::phase_at(sim.mode->plan, 0)});
    announce(sim);
    refresh_forecast(sim);
}

bool arm(Sim& sim, const RespawnOrder& order) {
    auto& fighter = sim.fighters[order.fighter];
    if (fighter.in_play) return false;
    fighter.end<Presence, Life, Deeds>();
    fighter.ultimate.until = 0;
    if (order.conduct) fighter.conduct = *order.conduct;
    if (order.mark) fighter.mark = order.mark;
    fighter.in_play = true;
    fighter.health = fighter.full_health;
    fighter.stamina = sim.numbers->stamina->full;
    give_loadout(sim.config->weapons, fighter);
    stand(sim, order, fighter);
    sim.moved_between_ticks.add(fighter.number);
    return true;
}

void place(Sim& sim, FighterId number, Vec3 position, Vec3 look) {
    auto& fighter = sim.fighters[number];
    auto& motion = fighter.motion;
    motion.position = position;
    motion.velocity = {};
    motion.up = geom::up_at(sim.arena->shape, position);
    motion.facing = geom::normalised(look).value_or(motion.facing);
    fighter.room = arena::room_under(site(sim), position);
    sim.moved_between_ticks.add(number);
}

}  // namespace qv_sim::game

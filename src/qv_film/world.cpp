#include "qv_film/world.hpp"

#include <algorithm>

#include "qv_film/run.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/game/guardians.hpp"
#include "qv_sim/game/scenario.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/site.hpp"
#include "qv_sim/worldgen/rooms.hpp"

namespace qv_film {
namespace {

using namespace qv_sim;
using qv_match::Host;
using qv_match::MatchSpec;
using qv_match::RuleSet;
using qv_match::SeatKind;
using sim::Sim;

std::shared_ptr<const arena::Arena> build_arena(const Film& film, const config::Config& config,
                                                const map::FaceBiomes& faces) {
    auto biomes = map::room_biomes(film.edge, faces);
    for (const auto& [room, race] : film.dress) biomes[room] = config.races.race(race).home_biome;
    auto rooms = worldgen::generate_rooms(film.edge, config, biomes, film.seed);
    for (const RoomSetting& setting : film.rooms)
        if (!setting.keeps_things)
            rooms[setting.room] = worldgen::cleared_room(film.edge, config, setting.room, rooms[setting.room]);
    return worldgen::make_arena(film.edge, config, std::move(rooms));
}

// Actors come first, each with the first free fighter of its race.
MatchSpec spec_of(const Film& film, const RuleSet& rules) {
    MatchSpec spec{.seed = film.seed, .size = film.edge, .mode = config::GameMode::CardBackdrop};
    for (const Actor& actor : film.actors) {
        const auto before = std::ranges::count(spec.seats, std::optional(actor.race), &qv_match::Seat::race);
        spec.seats.push_back(
            {.race = actor.race, .team = static_cast<std::uint8_t>(before + 1), .kind = SeatKind::external});
    }
    spec.fill(rules, Pilot::Idle);
    return spec;
}

// ---- Putting everybody in place ----

void arm(Sim& match, sim::FighterId fighter, const Actor& actor) {
    game::Loadout loadout{.in_hand = actor.weapon, .grenades = actor.grenades};
    const auto carry = [&](Weapon weapon, std::optional<std::uint32_t> rounds) {
        if (weapon == Weapon::Sword) return;
        const auto magazine = game::firearm(match, weapon).magazine;
        const auto all = rounds.value_or(game::max_rounds(match, weapon));
        const auto loaded = std::min(all, magazine);
        loadout.guns[static_cast<std::size_t>(weapon) - 1] = sim::Rounds{loaded, all - loaded};
    };
    carry(actor.weapon, actor.rounds);
    for (const Weapon weapon : actor.carry) carry(weapon, {});
    game::set_weapons(match, fighter, loadout);
}

Vec3 direction_of(const Sim& match, Room room, float facing) {
    const auto [sin, cos] = geom::sin_cos_deg(facing);
    return arena::world_direction(site(match), room, {cos, sin, 0});
}

Vec3 look_point(const Sim& match, const FilmRun& run, const Target& target, Room room) {
    if (const auto* actor = std::get_if<ActorIndex>(&target)) {
        const auto& motion = match.fighters[run.fighters[*actor]].motion;
        return motion.position + motion.up * aim_height;
    }
    const Spot& spot = std::get<Spot>(target);
    return point_in_room(*match.arena, match.cube, spot.room.value_or(room), spot.at);
}

void put_actor(Sim& match, sim::FighterId fighter, const Actor& actor) {
    const auto here = site(match);
    const Room room = *actor.at.room;
    const Vec3 floor = arena::floor_point(here, room, {actor.at.at.x, actor.at.at.y});
    game::put_fighter(match, fighter, floor, direction_of(match, room, actor.facing));
    auto& motion = match.fighters[fighter].motion;
    if (actor.at.at.z > 0) {
        motion.position += motion.up * actor.at.at.z;
        motion.grounded = motion.grounded_before = false;
    }
    arm(match, fighter, actor);
    match.fighters[fighter].ability = actor.ability;
    set_gauges(match, fighter, actor.gauges);
}

void set_scene(Sim& match, const Film& film, const std::vector<sim::FighterId>& fighters,
               std::vector<sim::GuardianId>& guardians) {
    match.undecided = true;
    for (const RoomSetting& room : film.rooms)
        if (room.light) game::light_room(match, room.room, *room.light);
    game::clear_items(match);
    const auto here = site(match);
    for (const LaidItem& item : film.items)
        game::lay_item(match, item.kind, item.rounds,
                       arena::floor_point(here, *item.at.room, {item.at.at.x, item.at.at.y}));

    for (auto& fighter : match.fighters)
        fighter.in_play = std::ranges::find(fighters, fighter.number) != fighters.end();
    for (std::size_t i = 0; i < fighters.size(); ++i) put_actor(match, fighters[i], film.actors[i]);
    for (const GuardianActor& actor : film.guardians) {
        const Room room = *actor.at.room;
        const auto number = game::add_guardian(match, point_in_room(*match.arena, match.cube, room, actor.at.at),
                                               direction_of(match, room, actor.facing));
        game::hold_guardian(match, number, true);
        if (actor.health) game::heal_guardian(match, number, game::full_guardian_health(match) * *actor.health / 100);
        guardians.push_back(number);
    }
}

// Only once everybody is in place, as they may look at each other.
void face_targets(Sim& match, const FilmRun& run) {
    const Film& film = *run.film;
    for (std::size_t i = 0; i < film.actors.size(); ++i) {
        if (!film.actors[i].look) continue;
        auto& fighter = match.fighters[run.fighters[i]];
        const Vec3 eyes = fighter.motion.position + fighter.motion.up * aim_height;
        fighter.motion.facing = geom::normalised(look_point(match, run, *film.actors[i].look, fighter.room) - eyes)
                                    .value_or(fighter.motion.facing);
    }
    for (std::size_t i = 0; i < film.guardians.size(); ++i)
        if (const auto& look = film.guardians[i].look)
            game::turn_guardian(match, run.guardians[i], look_point(match, run, *look, *film.guardians[i].at.room));
}

}  // namespace

std::array<Race, 6> random_faces(const config::RacesConfig& races, std::uint64_t seed) {
    std::array<Race, 6> faces{};
    const auto biomes = map::random_faces(races, {}, seed);
    for (std::size_t i = 0; i < faces.size(); ++i)
        for (const auto& [race, entry] : races.races)
            if (entry.home_biome == biomes[i]) faces[i] = race;
    return faces;
}

sim::MatchSetup film_setup(const Film& film, const RuleSet& rules) {
    map::FaceBiomes faces{};
    for (std::size_t i = 0; i < faces.size(); ++i) faces[i] = rules.config->races.race(film.faces[i]).home_biome;
    return {.config = rules.config,
            .seed = film.seed,
            .size = film.edge,
            .mode = config::GameMode::CardBackdrop,
            .faces = faces};
}

std::expected<Started, std::string> start_film(const FilmPtr& film, const RuleSet& rules) {
    auto setup = film_setup(*film, rules);
    setup.arena = build_arena(*film, *rules.config, *setup.faces);
    auto host = Host::make(spec_of(*film, rules), rules, setup);
    if (!host) return std::unexpected(std::move(host.error().text));

    Started started{.host = std::move(*host)};
    std::vector<sim::FighterId> fighters(started.host.seat_fighters.begin(),
                                         started.host.seat_fighters.begin() + std::ssize(film->actors));
    std::vector<sim::GuardianId> guardians;
    set_scene(started.host.sim, *film, fighters, guardians);
    started.film = std::make_shared<FilmRun>(film, started.host.sim, std::move(fighters), std::move(guardians));
    face_targets(started.host.sim, *started.film);

    std::vector<std::pair<qv_match::SeatNumber, std::string>> names;
    for (const Actor& actor : film->actors)
        names.emplace_back(static_cast<qv_match::SeatNumber>(names.size()), actor.name);
    started.host.name_seats(film->seed, names);
    started.host.script = started.film;
    return started;
}

}  // namespace qv_film

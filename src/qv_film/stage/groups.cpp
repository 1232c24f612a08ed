#include <algorithm>
#include <array>
#include <cmath>
#include <fmt/ranges.h>

#include "qv_cube/cube.hpp"
#include "qv_film/stage/catalogue.hpp"
#include "qv_film/stage/lanes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/config/units.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/scenario.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/fighter.hpp"

// Several fighters at once: they fight, stand in rows, pick things up.
namespace qv_film::stage {

using namespace qv_sim;

std::string duel(StageSet& set) {
    const auto& scout = set.scout;
    const auto rooms = scout.rooms();
    const auto found = first_of({10, 11, 9, 12}, [&](float length) {
        return lane_framed(scout, rooms, {5, 6, 7}, length);
    });
    if (!found) return "no clear lane seen from aside";

    const auto& [lane, watcher, look] = *found;
    const auto first = set.pick();
    const auto second = set.pick({StageSet::not_of(set.match.fighters[first].race)});
    set.say(
        "stage: fighters {} and {} run sideways and fire rifles at each other in room {}, the player {} looks from "
        "the side",
        first, second, lane.start.room, set.player);
    set.put(first, lane.start, scout.eyes(lane.end), Weapon::Rifle).strafe = 1;
    set.put(second, lane.end, scout.eyes(lane.start), Weapon::Rifle).strafe = 1;
    set.put(set.player, watcher, look);
    return {};
}

std::string pickup_run(StageSet& set) {
    const auto& scout = set.scout;
    const auto rooms = scout.rooms();
    const auto found = first_of({10, 11, 9}, [&](float length) { return lane_framed(scout, rooms, {5, 6}, length); });
    if (!found) return "no clear lane seen from aside";

    const auto& [lane, watcher, look] = *found;
    const auto runner = set.pick();
    set.say("stage: fighter {} runs over a medkit and a rifle in room {}, the player {} looks from the side", runner,
            lane.start.room, set.player);
    set.put(runner, lane.start, scout.eyes(lane.end)).walks = true;
    set.put(set.player, watcher, look);
    game::set_health(set.match, runner, 40 * config::health_per_hp);
    game::lay_item(set.match, ItemKind::Medkit, 0, scout.floor(lane.at(3)));
    const auto rounds = std::min(10u, set.match.config->weapons.max_rounds(Weapon::Rifle).value_or(0));
    if (rounds > 0) game::lay_item(set.match, ItemKind::Rifle, rounds, scout.floor(lane.at(6)));
    return {};
}

// ---- A ring that fires across itself ----

namespace {

struct Ring {
    std::vector<Place> places;
    Place watcher;
    Vec3 look;
    std::size_t seen = 0;
};

std::vector<Place> free_ring(const Scout& scout, Room room, std::size_t count, int turn) {
    std::vector<Place> places;
    for (std::size_t i = 0; i < count; ++i) {
        const float part = (static_cast<float>(i) + static_cast<float>(turn) / 8) / static_cast<float>(count);
        places.push_back({room, scout.middle() + heading(part * 360) * 3.5f});
        if (!scout.is_open(places.back())) return {};
    }
    return places;
}

void watch_ring(const Scout& scout, const std::vector<Place>& places, std::optional<Ring>& best) {
    const Place middle{places.front().room, scout.middle()};
    for (int i = 0; i < 8; ++i)
        for (const float away : {6.5f, 7.0f, 6.0f, 7.5f}) {
            const Place watcher = middle.moved(heading(i, 8) * away);
            if (!scout.is_open(watcher)) continue;
            const Vec3 feet = scout.floor(watcher), eyes = scout.eyes(watcher);
            const Vec3 look = eyes + turned_about(scout.up(feet), scout.eyes(middle) - eyes, look_past_degrees);
            const auto seen = static_cast<std::size_t>(std::ranges::count_if(
                places, [&](Place place) { return scout.frames(feet, look, {scout.body(place)}); }));
            if (!best || seen > best->seen) best = Ring{places, watcher, look, seen};
        }
}

}  // namespace

std::string crowd(StageSet& set) {
    const auto& scout = set.scout;
    std::vector<Race> races;
    for (const auto& [race, entry] : set.match.config->races.races)
        if (!scout.rooms_of(entry.home_biome).empty()) races.push_back(race);

    std::optional<Ring> ring;
    for (const Room room : scout.rooms()) {
        for (int turn = 0; turn < 8; ++turn)
            if (const auto places = free_ring(scout, room, races.size(), turn); !places.empty())
                watch_ring(scout, places, ring);
        if (ring && ring->seen == races.size()) break;
    }
    if (!ring) return "no room with a free ring and a place outside it";

    const std::size_t count = ring->places.size();
    std::vector<std::size_t> fighters;
    for (std::size_t i = 0; i < count; ++i) {
        const auto fighter = set.pick({StageSet::of(races[i])});
        const Place across = ring->places[(i + count / 2) % count];
        set.put(fighter, ring->places[i], scout.eyes(across), Weapon::Rifle).strafe = i % 2 == 1 ? 1.0f : 0.0f;
        fighters.push_back(fighter);
    }
    set.say(
        "stage: fighters [{}] on a ring in room {} fire at each other, the player {} looks from outside and sees {} "
        "of them",
        fmt::join(fighters, ", "), ring->watcher.room, set.player, ring->seen);
    set.put(set.player, ring->watcher, ring->look);
    return {};
}

// ---- A row into the next room ----

namespace {

struct Row {
    Place watcher;
    Room next = 0;
    std::vector<Place> places;
};

// The point as a place in one of the rooms, if it lies well inside it.
std::optional<Place> place_under(const Scout& scout, std::initializer_list<Room> rooms, Vec3 point) {
    for (const Room room : rooms) {
        const Vec3 at = arena::room_coords(scout.site, room, point);
        if (scout.inside({at.x, at.y}) && std::abs(at.z) < 1) return Place{room, {at.x, at.y}};
    }
    return {};
}

std::optional<Row> row_into(const Scout& scout, Room room, Room next) {
    const Vec3 here = scout.floor({room, scout.middle()}), there = scout.floor({next, scout.middle()});
    const Vec3 up = scout.up(here);
    if (dot(up, scout.up(there)) < 0.99f || distance(here, there) > scout.side + 3) return {};
    const Vec3 way = unit(there - here), right = unit(cross(way, up));
    const auto watcher = place_under(scout, {room}, here - way * 8);
    if (!watcher || !scout.is_open(*watcher)) return {};

    Row row{*watcher, next, {}};
    float aside = 0.9f;
    for (const float away : {6.0f, 11.0f, 16.0f, 22.0f, 26.0f, 30.0f, 34.0f}) {
        const auto place = place_under(scout, {room, next}, scout.floor(*watcher) + way * away + right * aside);
        if (place && scout.is_open(*place) && scout.clear(scout.eyes(*watcher), scout.body(*place)))
            row.places.push_back(*place);
        aside = -aside;
    }
    return std::ranges::count(row.places, next, &Place::room) >= 2 ? std::optional(std::move(row)) : std::nullopt;
}

}  // namespace

std::string row_through_gate(StageSet& set) {
    const auto& scout = set.scout;
    const auto rooms = scout.rooms();
    std::optional<Row> best;
    for (const Room room : rooms)
        for (Room next = 0; next < rooms.size(); ++next)
            if (next != room)
                if (auto row = row_into(scout, room, next); row && (!best || row->places.size() > best->places.size()))
                    best = std::move(row);
    if (!best) return "no view through a gate into the next room";

    const Vec3 eyes = scout.eyes(best->watcher);
    std::vector<std::size_t> fighters;
    std::vector<float> distances;
    for (const Place& place : best->places) {
        fighters.push_back(set.pick());
        distances.push_back(std::round(distance(scout.floor(place), scout.floor(best->watcher))));
        set.put(FighterId(fighters.back()), place, eyes);
    }
    set.say("stage: fighters [{}] stand [{:.1f}] m along the look of the player {} in room {} and the next",
            fmt::join(fighters, ", "), fmt::join(distances, ", "), set.player, best->watcher.room);
    set.put(set.player, best->watcher, scout.eyes({best->next, scout.middle()}));
    return {};
}

// ---- All that the battle screen shows in a fight ----

namespace {

struct Formation {
    float turn = 0;  // degrees
    std::vector<Place> places;
};

// The player in the middle, three round it, two pairs ahead; and its own victim, where it has one.
std::optional<Formation> formation(const Scout& scout, Room room, float scale, bool own_victim, bool on_zones) {
    struct Point {
        float away, degrees;
    };
    constexpr Point points[] = {{0, 0},      {5, 35},     {4.5f, -115}, {4, 150}, {9, 10},
                                {9.5f, -25}, {6.5f, -40}, {9, -60},     {6, 0}};
    const std::size_t count = own_victim ? 9 : 8;
    const Place middle{room, scout.middle()};
    for (int i = 0; i < 16; ++i) {
        Formation found{static_cast<float>(i) * 22.5f, {}};
        for (const auto& [away, degrees] : std::span(points).first(count)) {
            const Place place = middle.moved(heading(found.turn + degrees) * (away * scale));
            const bool needs_floor = found.places.empty() || !on_zones;
            if ((needs_floor && !scout.outside_zones(place)) || !scout.is_free(place)) break;
            found.places.push_back(place);
        }
        if (found.places.size() < count) continue;
        if (!own_victim || scout.clear(scout.eyes(middle), scout.eyes(found.places.back()))) return found;
    }
    return {};
}

}  // namespace

std::string screen_fight(StageSet& set) {
    const auto& scout = set.scout;
    const bool in_dark = set.plan.scene == Scene::hud_dark, heads = set.plan.scene == Scene::headshot;
    auto rooms = scout.rooms();
    const auto& blackouts = set.match.mode->plan.blackouts;
    if (in_dark && !blackouts.empty())
        std::erase_if(rooms, [&](Room room) { return !blackouts.front().rooms.has(room); });

    std::optional<Formation> found;
    for (const Room room : rooms)
        for (const float scale : {1.0f, 0.8f, 0.6f})
            if (!found && (scale == 1 || in_dark)) found = formation(scout, room, scale, heads, in_dark);
    if (!found) return "no plain room with room for the scene";

    std::array<FighterId, 8> cast{};
    constexpr Race wanted[] = {Race::Robots,    Race::Geodes, Race::Reptilians, Race::Selenites,
                               Race::Mycelians, Race::Robots, Race::Humans,     Race::Geodes};
    for (std::size_t i = 0; i < (heads ? 8 : 7); ++i) cast[i] = set.pick({StageSet::of(wanted[i])});
    const auto& places = found->places;
    const Room room = places[0].room;
    set.say(
        "stage: the player {} in the middle of room {}; fighters [{}, {}, {}] fire pistols at it, fighters [{}, {}] "
        "kill fighters [{}, {}] ahead",
        set.player, room, cast[0], cast[1], cast[2], cast[3], cast[5], cast[4], cast[6]);
    if (in_dark && !blackouts.empty())
        set.say("stage: room {} goes dark at scene tick {}", room,
                qv_base::ticks_between(set.match.tick, blackouts.front().at));

    const auto fires_back = set.plan.scene == Scene::hud ? std::optional(Weapon::Pistol) : std::nullopt;
    for (std::size_t i = 0; i < 3; ++i) set.put(cast[i], places[i + 1], scout.body(places[0]), fires_back);
    const auto kill = [&](FighterId killer, Place from, FighterId victim, Place at, Weapon weapon) {
        const Vec3 target = heads ? scout.eyes(at) : scout.body(at);
        if (killer != set.player) set.put(killer, from, target, weapon);
        set.put(victim, at, scout.eyes(from));
        game::set_health(set.match, victim, config::health_per_hp);
    };
    kill(cast[3], places[4], cast[4], places[5], heads ? Weapon::AutoRifle : Weapon::Rifle);
    kill(cast[5], places[6], cast[6], places[7], Weapon::Rifle);
    if (!heads) {
        set.put(set.player, places[0], scout.eyes(places[0].moved(heading(found->turn) * 6)));
        if (in_dark) set.keep_in_rooms();
        return {};
    }
    set.say("stage: the player {} kills fighter {} with a shot in the head", set.player, cast[7]);
    kill(set.player, places[0], cast[7], places[8], Weapon::AutoRifle);
    set.put(set.player, places[0], scout.eyes(places[8]), Weapon::AutoRifle);
    set.plan.aims = true;
    return {};
}

}  // namespace qv_film::stage

#include <algorithm>
#include <fmt/format.h>
#include <fmt/ranges.h>

#include "qv_film/stage/catalogue.hpp"
#include "qv_film/stage/lanes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/units.hpp"
#include "qv_sim/game/scenario.hpp"

// Shots along a lane, seen from aside.
namespace qv_film::stage {

std::string shot_across(StageSet& set) {
    const auto& scout = set.scout;
    const auto rooms = scout.rooms();
    const auto found = first_of({18, 16, 14}, [&](float length) { return lane_watched(scout, rooms, length); });
    if (!found) return "no clear lane with a place beside it";

    const auto& [lane, watcher, look] = *found;
    const Weapon weapon = set.plan.scene == Scene::rifle     ? Weapon::Rifle
                          : set.plan.scene == Scene::shotgun ? Weapon::Shotgun
                                                             : Weapon::Pistol;
    const auto shooter = set.pick();
    set.say("stage: {} fired by fighter {} along a lane of room {}, the player {} looks across it", weapon_name(weapon),
            shooter, lane.start.room, set.player);
    set.put(shooter, lane.start, scout.eyes(lane.end), weapon);
    set.put(set.player, watcher, look);
    return {};
}

std::string shot_past(StageSet& set) {
    const auto& scout = set.scout;
    const auto rooms = scout.rooms();
    const auto lane = first_of({26, 24, 22, 20, 18}, [&](float length) {
        const auto lanes = clear_lanes(scout, rooms, length);
        return lanes.empty() ? std::nullopt : std::optional(lanes.front());
    });
    if (!lane) return "no long clear lane";

    const Vec3 shooter_eyes = scout.eyes(lane->start), own_eyes = scout.eyes(lane->end), up = scout.up(own_eyes);
    const Vec3 right = unit(cross(unit(shooter_eyes - own_eyes), up));
    const auto shooter = set.pick();
    set.say("stage: fighter {} fires a rifle from {:.0f} m past the player {}", shooter,
            distance(shooter_eyes, own_eyes), set.player);
    set.put(shooter, lane->start, own_eyes + right * 0.8f + up * 0.15f, Weapon::Rifle);
    set.put(set.player, lane->end, shooter_eyes);
    return {};
}

// ---- Several side by side ----

namespace {

struct Slot {
    Weapon weapon;
    Race race;
};
constexpr Slot arsenal[] = {{Weapon::Pistol, Race::Geodes},
                            {Weapon::Rifle, Race::Selenites},
                            {Weapon::Shotgun, Race::Reptilians},
                            {Weapon::Railgun, Race::Humans},
                            {Weapon::Sword, Race::Robots}};
constexpr Slot assault[] = {
    {Weapon::AutoRifle, Race::Humans}, {Weapon::AutoRifle, Race::Reptilians}, {Weapon::AutoRifle, Race::Robots}};

struct Echelon {
    std::vector<Place> places;
    Vec2 way;
    Place watcher;
    Vec3 look;
};

// Each stands a little farther along the lane than the one before, and farther from the watcher.
std::optional<Echelon> echelon(const Scout& scout, const Lane& lane, Vec2 aside, float away, std::size_t count) {
    Echelon row{.way = lane.way()};
    for (std::size_t i = 0; i < count; ++i) {
        const auto step = static_cast<float>(i);
        row.places.push_back(lane.at(2 + 1.8f * step).moved(aside * (-1.5f * step)));
    }
    const Place middle = row.places[count / 2];
    row.look = scout.body(middle.moved(row.way * -1.2f));
    row.watcher = middle.moved(row.way * 1.2f + aside * away);
    const Place camera = row.watcher.moved(aside * 3);
    const bool fits = std::ranges::all_of(row.places, [&](Place place) { return scout.is_open(place); }) &&
                      scout.is_open(row.watcher) && scout.sees(row.watcher, row.look) &&
                      scout.inside(camera.at, 0.5f) && std::ranges::all_of(row.places, [&](Place place) {
                          return scout.clear(scout.eyes(camera), scout.eyes(place));
                      });
    return fits ? std::optional(std::move(row)) : std::nullopt;
}

}  // namespace

std::string line_up(StageSet& set) {
    const auto& scout = set.scout;
    const std::span<const Slot> slots = set.plan.scene == Scene::arsenal ? std::span<const Slot>(arsenal) : assault;
    const auto rooms = scout.rooms();
    const auto found = first_of({16, 14, 12}, [&](float length) -> std::optional<Echelon> {
        for (const Lane& lane : clear_lanes(scout, rooms, length))
            for (const Vec2 aside : {left_of(lane.way()), right_of(lane.way())})
                if (auto row = first_of({5, 5.5f, 6, 6.5f},
                                        [&](float away) { return echelon(scout, lane, aside, away, slots.size()); }))
                    return row;
        return {};
    });
    if (!found) return "no lane with room for five in echelon and a place aside";

    std::vector<std::string> row;
    for (std::size_t i = 0; i < slots.size(); ++i) {
        const auto fighter = set.pick({StageSet::of(slots[i].race)});
        set.put(fighter, found->places[i], scout.eyes(found->places[i].moved(found->way * 10)), slots[i].weapon);
        row.push_back(fmt::format("fighter {} ({}) with a {}", fighter, qv_base::name_of(slots[i].race),
                                  weapon_name(slots[i].weapon)));
    }
    set.say("stage: the arsenal in room {}: {}; the player {} looks from the side", found->watcher.room,
            fmt::join(row, ", "), set.player);
    set.put(set.player, found->watcher, found->look);
    return {};
}

// ---- At somebody ----

std::string through_two(StageSet& set) {
    const auto& scout = set.scout;
    const auto rooms = scout.rooms();
    const auto on_lane = [](const Lane& lane, float share) { return lane.at(lane.length() * share); };
    const auto found = first_of({18, 16, 14}, [&](float length) -> std::optional<WatchedLane> {
        for (const Lane& lane : clear_lanes(scout, rooms, length))
            if (scout.is_open(on_lane(lane, 0.4f)) && scout.is_open(on_lane(lane, 0.62f)))
                if (auto watched = framed(scout, lane, {7, 8, 9, 6})) return watched;
        return {};
    });
    if (!found) return "no clear lane with a place beside it and room for two on it";

    const auto& [lane, watcher, look] = *found;
    const auto shooter = set.pick();
    const auto first = set.pick({StageSet::not_of(Race::Geodes)}), second = set.pick({StageSet::not_of(Race::Geodes)});
    set.say(
        "stage: fighter {} fires a railgun along a lane of room {} through fighters {} and {}, the player {} "
        "looks across it",
        shooter, lane.start.room, first, second, set.player);
    set.put(first, on_lane(lane, 0.4f), scout.eyes(lane.start));
    set.put(second, on_lane(lane, 0.62f), scout.eyes(lane.start));
    set.put(shooter, lane.start, scout.eyes(lane.end), Weapon::Railgun);
    set.put(set.player, watcher, look);
    return {};
}

namespace {

// Well aside of the lane, looking between its target and its shooter.
std::optional<WatchedLane> watched_target(const Scout& scout, const Lane& lane) {
    const Vec3 target = scout.body(lane.end), shooter = scout.eyes(lane.start);
    for (int i = 0; i < 16; ++i) {
        const Vec2 aside = heading(i, 16);
        if (std::abs(dot(lane.way(), aside)) > 0.7f) continue;
        for (const float away : {5.0f, 6.0f, 4.5f, 7.0f}) {
            const Place place = lane.end.moved(aside * away);
            if (!scout.is_open(place)) continue;
            for (const float share : {0.25f, 0.4f, 0.5f})
                if (const Vec3 look = target * (1 - share) + shooter * share;
                    scout.frames(scout.floor(place), look, {target, shooter}))
                    return WatchedLane{lane, place, look};
        }
    }
    return {};
}

}  // namespace

std::string shot_at_geode(StageSet& set) {
    const auto& scout = set.scout;
    const auto rooms = scout.rooms_of(Biome::CrystalCanyon);
    const auto found = first_of({12, 10, 14, 8}, [&](float length) -> std::optional<WatchedLane> {
        for (const Lane& lane : clear_lanes(scout, rooms, length))
            if (auto watched = watched_target(scout, lane)) return watched;
        return {};
    });
    if (!found) return "no clear lane in the Crystal Canyon with a place beside";

    const auto& [lane, watcher, look] = *found;
    const auto geode = set.pick({StageSet::of(Race::Geodes)}), shooter = set.pick({StageSet::not_of(Race::Geodes)});
    set.say("stage: fighter {} fires a rifle at Geode {} in room {}; the player {} looks from the side (--follow {})",
            shooter, geode, lane.start.room, set.player, geode);
    set.put(shooter, lane.start, scout.body(lane.end), Weapon::Rifle);
    set.put(geode, lane.end, scout.eyes(lane.start));
    set.put(set.player, watcher, look);
    return {};
}

std::string shot_dead(StageSet& set) {
    const auto& scout = set.scout;
    const auto rooms = scout.rooms();
    const auto found = first_of({8, 9, 7, 10}, [&](float length) {
        return lane_framed(scout, rooms, {4, 5, 6}, length);
    });
    if (!found) return "no clear lane seen from aside";

    const auto& [lane, watcher, look] = *found;
    const auto shooter = set.pick(), victim = set.pick();
    set.say("stage: fighter {} shoots fighter {} (1 HP) dead in room {}, the player {} looks from the side", shooter,
            victim, lane.start.room, set.player);
    set.put(shooter, lane.start, scout.eyes(lane.end), Weapon::Rifle);
    set.put(victim, lane.end, scout.eyes(lane.start));
    set.put(set.player, watcher, look);
    qv_sim::game::set_health(set.match, victim, qv_sim::config::health_per_hp);
    if (set.plan.scene == Scene::death_drop) set.arm_all(victim, Weapon::Pistol);
    return {};
}

}  // namespace qv_film::stage

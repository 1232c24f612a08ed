#include "qv_sim/game/grenades.hpp"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>

#include "qv_film/stage/catalogue.hpp"
#include "qv_film/stage/lanes.hpp"
#include "qv_film/stage/run.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/scenario.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/fighter.hpp"

// Grenades with a fuse, drawn, armed, thrown and exploding in a loop.
namespace qv_film::stage {

using namespace qv_sim;

namespace {

constexpr Tick throw_loop = 480, thrown_along = 60, thrown_at_wall = 300;

struct Times {
    Tick pin, fuse, flight;  // from the key to the pin; the whole fuse; what is left of it at the throw

    Times(const sim::Sim& match, Tick thrown)
        : pin(match.config->weapons.grenade.lower_time + 1),
          fuse(match.config->weapons.grenade.fuse),
          flight(qv_base::ticks_between(qv_base::ticks_between(pin, thrown), fuse)) {}
    Tick blast() const { return pin + fuse; }
};

// The first actor draws a grenade, arms it and throws it.
void repeat_throws(StageSet& set, Tick thrown) {
    const Times times(set.match, thrown);
    const auto thrower = set.plan.actors.front().fighter;
    set.arm(thrower, Weapon::Pistol);
    set.keep_in_rooms();
    set.plan.loop = [thrower](StageRun&, sim::Sim& match, Tick tick) {
        auto& fighter = match.fighters[thrower];
        if (tick % throw_loop != 0 || !fighter.is_alive()) return;
        fighter.grenades = 1;
        fighter.health = fighter.full_health;
    };
    set.plan.keys = [=](const StageRun&, const sim::Sim&, Tick tick, std::span<sim::Command> commands) {
        const Tick now = tick % throw_loop;
        commands[thrower].grenade = now == 0;
        commands[thrower].fire = now >= times.pin && now < thrown;
    };
}

// The path of a grenade thrown from this place.
game::GrenadePath path_of(const Scout& scout, Place place, Vec3 aim, Tick ticks) {
    return game::grenade_path(scout.match, scout.eyes(place), unit(aim) * scout.match.config->weapons.grenade.speed,
                              ticks);
}

Place under(const Scout& scout, Room room, Vec3 point) {
    const Vec3 at = arena::room_coords(scout.site, room, point);
    return {room, {at.x, at.y}};
}

struct Throw {
    Lane lane;
    Place thrower, watcher;
    Vec3 aim, rest;
};

// A place not too near the blast, with a view of it.
std::optional<Place> blast_watcher(const StageSet& set, const Throw& thrown) {
    const auto& scout = set.scout;
    const float radius = set.match.config->weapons.grenade.radius;
    const Vec3 eyes = scout.eyes(thrown.thrower), up = scout.up(thrown.rest);
    const Place middle =
        thrown.thrower.moved(thrown.lane.way() * (0.6f * distance(thrown.rest, scout.floor(thrown.thrower))));
    for (const Vec2 aside : {left_of(thrown.lane.way()), right_of(thrown.lane.way())})
        for (const float away : {7.0f, 8.0f, 6.0f, 9.0f}) {
            const Place place = middle.moved(aside * away);
            if (scout.is_open(place) && distance(scout.floor(place), thrown.rest) > radius + 1.5f &&
                scout.sees(place, thrown.rest + up * 0.6f) && scout.clear(scout.eyes(place), eyes))
                return place;
        }
    return {};
}

std::optional<Throw> throw_along(const StageSet& set, const Lane& lane, float into, float pitch, Tick flight) {
    const auto& scout = set.scout;
    Throw thrown{.lane = lane, .thrower = lane.at(into)};
    const Vec3 feet = scout.floor(thrown.thrower), up = scout.up(feet), eyes = scout.eyes(thrown.thrower);
    const auto [sin, cos] = geom::sin_cos_deg(pitch);
    thrown.aim = unit(scout.floor(lane.end) - feet) * cos + up * sin;
    const auto path = path_of(scout, thrown.thrower, thrown.aim, flight);
    if (!path.rest_normal || dot(*path.rest_normal, up) < 0.9f || path.points.empty()) return {};

    thrown.rest = path.points.back();
    const Place rest = under(scout, lane.start.room, thrown.rest);
    const float range = distance(thrown.rest, feet);
    if (!scout.inside(rest.at, 1.5f) || range < set.match.config->weapons.grenade.radius + 2 || range >= 18) return {};

    // Both the thrower's eyes and the camera have to see the floor around.
    const Vec3 camera = eyes - thrown.aim * 4 + unit(cross(thrown.aim, up)) * 1.25f + up * 0.35f;
    const auto seen = [&](Vec2 off) {
        const Vec3 point = scout.floor(rest.moved(off)) + up * 0.15f;
        return scout.clear(eyes, point) && scout.clear(camera, point);
    };
    const Vec2 way = lane.way() * 1.5f;
    if (!seen({}) || !(seen(way) || seen(way * -1)) || !(seen(left_of(way)) || seen(right_of(way)))) return {};
    const auto watcher = blast_watcher(set, thrown);
    if (!watcher) return {};
    thrown.watcher = *watcher;
    return thrown;
}

std::optional<Throw> find_throw(const StageSet& set, std::span<const Room> rooms, Tick flight) {
    std::vector<std::vector<Lane>> lanes;
    for (const float length : {18.0f, 17.0f, 16.0f, 15.0f}) lanes.push_back(clear_lanes(set.scout, rooms, length));
    for (const float into : {3.5f, 2.5f, 1.5f})
        for (const auto& of_length : lanes)
            for (const Lane& lane : of_length)
                for (const float pitch : {3.437747f, 0.0f, -4.5836624f, 6.8754935f, -9.167325f})
                    if (auto found = throw_along(set, lane, into, pitch, flight)) return found;
    return {};
}

}  // namespace

std::string throw_along_lane(StageSet& set) {
    const auto& scout = set.scout;
    auto rooms = scout.rooms();
    const bool in_dark = set.plan.scene == Scene::grenade_dark;
    if (in_dark) set.sort_by_darkness(rooms);
    const Times times(set.match, thrown_along);
    const auto found = find_throw(set, rooms, times.flight);
    if (!found) return "no clear lane where a throw comes to lie in sight, with a place beside it";

    const Room room = found->lane.start.room;
    const Place own = found->thrower;
    const Vec3 eyes = scout.eyes(own), up = scout.up(eyes);
    const auto watcher = set.pick();
    set.say(
        "stage: the player {} throws a grenade with a fuse along a lane of room {} ({}), fighter {} looks at the "
        "thrower from the side (--follow): the key of the grenade pressed at tick 0 (taken), the weapon down, the "
        "grenade in the hand and the line of the throw from {}, fire pressed at {} (turned on on the next tick) and "
        "held to {}, the throw at {}, it comes to lie {:.1f} m away and bursts at tick {}, in a loop of {}; the room "
        "goes dark {}",
        set.player, room, qv_base::name_of(scout.biome(room)), watcher, times.pin, times.pin, thrown_along,
        thrown_along, distance(found->rest, scout.floor(own)), times.blast(), throw_loop, set.darkness_text(room));

    const Vec2 way = found->lane.way();
    Place item = own.moved(way * 3.2f);
    for (const Vec2 aside : {right_of(way), left_of(way)})
        if (const Place beside = own.moved(way * 3.2f + aside * 1.3f);
            scout.clear(eyes, scout.floor(beside) + up * 0.3f))
            item = beside;
    set.put(set.player, own, eyes + found->aim * 10);
    set.put(watcher, found->watcher, eyes - up * 0.3f);
    set.clear_floor();
    game::lay_item(set.match, ItemKind::Grenade, 1, scout.floor(item));
    repeat_throws(set, thrown_along);
    set.idle_in_light = in_dark;
    return {};
}

// ---- Off a wall ----

namespace {

struct WallThrow {
    Place place;
    Vec3 aim;
    float range = 0;
};

bool turns_back(const std::vector<Vec3>& path) {
    for (std::size_t i = 2; i < path.size(); ++i)
        if (dot(unit(path[i - 1] - path[i - 2]), unit(path[i] - path[i - 1])) < 0) return true;
    return false;
}

std::optional<WallThrow> throw_at_wall_from(const StageSet& set, Place place, bool walls_only) {
    const auto& scout = set.scout;
    if (!scout.is_open(place)) return {};
    const Vec3 eyes = scout.eyes(place), up = scout.up(eyes), ahead = tangent(up);
    for (int i = 0; i < 32; ++i) {
        const Vec3 way = turned_about(up, ahead, static_cast<float>(i) * 11.25f);
        const auto hit = arena::cast_ray(scout.site, arena::For::Throw, eyes, way, 9);
        if (!hit || hit->distance < 5 || hit->obstacle == arena::Obstacle::Floor) continue;
        if (walls_only && hit->obstacle == arena::Obstacle::Prop) continue;
        const float slant = -dot(way, hit->normal);
        if (std::abs(dot(hit->normal, up)) > 0.3f || slant < 0.5f || slant >= 0.8f) continue;

        const Vec3 aim = eyes + way * hit->distance + up * 1.2f;
        if (!scout.sees(place, aim - way * 0.2f)) continue;  // a point in the plane of the wall itself can't be seen
        const auto path = path_of(scout, place, aim - eyes, set.match.config->weapons.grenade.fuse);
        if (!path.rest_normal || dot(*path.rest_normal, up) <= 0.9f || !turns_back(path.points)) continue;
        const Vec3 rest = path.points.back();
        if (scout.inside(under(scout, place.room, rest).at) && scout.sees(place, rest + up * 0.2f))
            return WallThrow{place, aim, hit->distance};
    }
    return {};
}

}  // namespace

std::string throw_at_wall(StageSet& set) {
    const auto& scout = set.scout;
    const auto rooms = scout.rooms();
    constexpr float shares[] = {0.3f, 0.5f, 0.7f, 0.4f, 0.6f};
    std::optional<WallThrow> found;
    for (const bool walls_only : {true, false})
        for (const Room room : rooms)
            for (const float u : shares)
                for (const float v : shares)
                    if (!found) found = throw_at_wall_from(set, {room, Vec2{u, v} * scout.side}, walls_only);
    if (!found) return "no place before a wall met at a slant, with the bounce in sight";

    const Times times(set.match, thrown_at_wall);
    set.say(
        "stage: the player {} looks at a wall {:.1f} m away in room {} ({}), takes the grenade with its key at tick 0, "
        "presses fire at {} (on on the next tick) and holds it to {} (the countdown by the crosshair, red from {}), "
        "the line of the throw bounces off the wall; the throw at {}, the blast at {}, in a loop of {}",
        set.player, found->range, found->place.room, qv_base::name_of(scout.biome(found->place.room)), times.pin,
        thrown_at_wall, times.blast() - 120, thrown_at_wall, times.blast(), throw_loop);
    set.put(set.player, found->place, found->aim);
    set.clear_floor();
    repeat_throws(set, thrown_at_wall);
    return {};
}

// ---- Beside the player ----

std::string grenade_near(StageSet& set) {
    const auto& scout = set.scout;
    constexpr Tick loop = 420, blast = 400, looks = 200;
    constexpr float gap = 3, away = 6, aside = 131.7803f;  // degrees from the grenade to where it looks first
    std::optional<Place> place;
    Place drop, first;
    for (const Room room : scout.rooms())
        for (const float u : {0.5f, 0.4f, 0.6f})
            for (const float v : {0.5f, 0.4f, 0.6f}) {
                const Place own{room, Vec2{u, v} * scout.side};
                if (place || !scout.is_open(own)) continue;
                for (int i = 0; i < 16 && !place; ++i) {
                    const float degrees = static_cast<float>(i) * 22.5f;
                    drop = own.moved(heading(degrees) * gap);
                    first = own.moved(heading(degrees + aside) * away);
                    if (scout.inside(drop.at) && scout.outside_zones(drop) && scout.inside(first.at, 0.5f) &&
                        scout.sees(own, scout.over(drop, 0.1f)) && scout.sees(own, scout.eyes(first)))
                        place = own;
                }
            }
    if (!place) return "no free place with free floor 3 m round it, seen both ways";

    const auto thrower = set.pick();
    set.say(
        "stage: in room {} ({}) a grenade of fighter {} falls {} m from the player {} at tick 0 of a loop of {} and "
        "bursts at {}; the player looks away to {} (the arrow round the crosshair), then at it (the mark over it)",
        place->room, qv_base::name_of(scout.biome(place->room)), thrower, gap, set.player, loop, blast, looks);
    set.put(set.player, *place, scout.eyes(first));
    set.clear_floor();
    set.arm(set.player, Weapon::Pistol);
    set.plan.loop = [=](StageRun& run, sim::Sim& match, Tick tick) {
        const Scout now(match);
        auto& player = match.fighters[run.player];
        if (!player.is_alive()) return;
        if (tick % loop == 0) {
            player.health = player.full_health;
            game::throw_grenade(match, thrower, now.over(drop, 0.5f), {}, match.tick + blast);
        }
        run.actor(run.player)->target = tick % loop < looks ? now.eyes(first) : now.over(drop, 0.1f);
    };
    return {};
}

}  // namespace qv_film::stage

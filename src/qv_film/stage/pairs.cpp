#include <algorithm>
#include <fmt/format.h>

#include "qv_film/stage/catalogue.hpp"
#include "qv_film/stage/lanes.hpp"
#include "qv_film/stage/run.hpp"
#include "qv_film/stage/zones.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/game/scenario.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/sim/fighter.hpp"

// A pair: how one sees the other, and what happens when one of them falls.
namespace qv_film::stage {

using namespace qv_sim;

namespace {

constexpr Tick blast = 30, crawls_from = 90;

struct Pair {
    Place own, mate;
    std::optional<Place> enemy;
};

std::optional<Place> open_point(const Scout& scout, Room room) {
    for (const float u : {0.5f, 0.4f, 0.6f})
        for (const float v : {0.5f, 0.4f, 0.6f})
            if (const Place place{room, Vec2{u, v} * scout.side}; scout.is_open(place)) return place;
    return {};
}

std::optional<Pair> on_one_face(const Scout& scout) {
    const auto rooms = scout.rooms();
    const auto up = [&](Room room) { return scout.up(scout.floor({room, scout.middle()})); };
    for (const Room room : rooms)
        for (const Room other : rooms) {
            if (other == room || dot(up(room), up(other)) <= 0.99f) continue;
            const auto own = open_point(scout, room), mate = open_point(scout, other);
            if (own && mate) return Pair{*own, *mate, {}};
        }
    return {};
}

std::optional<Pair> ahead(const Scout& scout) {
    const auto lanes = clear_lanes(scout, scout.rooms(), 6.5f);
    if (lanes.empty()) return {};
    return Pair{lanes.front().start, lanes.front().end, {}};
}

std::optional<Pair> in_water(const Scout& scout) {
    const auto found = find_two_watchers(scout, zone_places(scout, Biome::Lagoon, ZoneKind::Water), {16, 15, 14, 13},
                                         scout.match.config->fighter.crouch_height / 2);
    if (!found) return {};
    return Pair{found->first, found->place, found->second};
}

// Who falls, who raises them, and when. The fallen one may crawl instead.
struct Fall {
    FighterId fallen = 0, other = 0, enemy = 0;
    Place at;
    std::optional<Tick> raised_from = {};
    bool crawls = false;
    bool looks_away = false;  // the other one, after a while
};

void play_fall(StageSet& set, const Fall& fall) {
    set.plan.loop = [fall](StageRun& run, sim::Sim& match, Tick tick) {
        const Scout scout(match);
        auto& fallen = match.fighters[fall.fallen];
        const auto& other = match.fighters[fall.other];
        if (tick == 0) {
            game::set_health(match, fall.fallen, 1);
            game::throw_grenade(match, fall.enemy, scout.over(fall.at, 0.1f), {}, match.tick + blast);
        }
        if (fall.raised_from == tick) {
            const Vec3 beside = fallen.motion.position + tangent(fallen.motion.up) * 0.9f;
            game::put_fighter(match, fall.other, beside, fallen.motion.position - beside);
        }
        // Both look at each other wherever they are.
        const auto eyes = [](const sim::Fighter& fighter) {
            return fighter.motion.position + fighter.motion.up * 0.8f;
        };
        run.actor(fall.fallen)->target = eyes(other);
        run.actor(fall.other)->target = eyes(fallen);
        if (fall.looks_away && tick >= 300) {
            const Vec3 from = eyes(other);
            run.actor(fall.other)->target = from + turned_about(other.motion.up, eyes(fallen) - from, 57.29578f);
        }
    };
    if (!fall.crawls) return;
    set.plan.keys = [fall](const StageRun&, const sim::Sim&, Tick tick, std::span<sim::Command> commands) {
        if (tick >= crawls_from) commands[fall.fallen].wish = {0, 1};
    };
}

}  // namespace

std::string pair(StageSet& set) {
    const auto& scout = set.scout;
    const Scene scene = set.plan.scene;
    const auto mates = game::allies_of(set.match, set.player);
    if (mates.empty()) return "the scenes of Duo need a match of pairs: the battle royale, --teams 2";
    const FighterId mate = *mates.begin();
    if (scene == Scene::duo_water && set.match.fighters[mate].race != Race::Reptilians)
        return "duo-water needs a Reptilian partner: --race reptilians";

    const auto places = scene == Scene::duo_mate_far ? on_one_face(scout)
                        : scene == Scene::duo_water  ? in_water(scout)
                                                     : ahead(scout);
    if (!places)
        return scene == Scene::duo_mate_far ? "no two free rooms on one face"
               : scene == Scene::duo_water  ? "no water seen from 13 m on two sides"
                                            : "no clear lane of 6.5 m with both ends free";

    set.pick({[&](const sim::Fighter& fighter) { return fighter.number == mate; }});
    const auto enemy = set.pick();
    const bool nobody = scene == Scene::duo_mate || scene == Scene::duo_mate_far;
    const bool own_fall = scene == Scene::duo_own_down || scene == Scene::duo_own_crawl;
    const auto fallen = own_fall ? set.player : mate;
    const auto& [own, other, watcher] = *places;
    set.say(
        "stage: Duo in room {} ({}): the player {} and the partner {} in room {} ({}); the grenade of fighter {} "
        "bursts at tick {} at the feet of {}",
        own.room, qv_base::name_of(scout.biome(own.room)), set.player, mate, other.room,
        qv_base::name_of(scout.biome(other.room)), enemy, blast, nobody ? "None" : fmt::format("Some({})", fallen));
    set.put(set.player, own, scout.eyes(other));
    set.put(mate, other, scout.eyes(own));
    if (watcher) {
        set.say("stage: fighter {} watches the partner from {:.1f} m, the player from {:.1f} m (--follow)", enemy,
                length(watcher->at - other.at), length(own.at - other.at));
        set.put(enemy, *watcher, scout.eyes(other));
    }
    set.clear_floor();
    set.plan.aims = scene == Scene::duo_raise;
    if (nobody) return {};
    play_fall(set, {.fallen = fallen,
                    .other = own_fall ? mate : set.player,
                    .enemy = enemy,
                    .at = own_fall ? own : other,
                    .raised_from = scene == Scene::duo_raise      ? std::optional<Tick>(60)
                                   : scene == Scene::duo_own_down ? std::optional<Tick>(240)
                                                                  : std::nullopt,
                    .crawls = scene == Scene::duo_crawl || scene == Scene::duo_own_crawl,
                    .looks_away = scene == Scene::duo_down});
    return {};
}

}  // namespace qv_film::stage

#include <algorithm>
#include <cmath>
#include <fmt/format.h>

#include "qv_film/stage/catalogue.hpp"
#include "qv_film/stage/zones.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/game/scenario.hpp"
#include "qv_sim/sim/fighter.hpp"

// What the ground of the biomes does: grass and water hide, lava heats, spores show what is not there.
namespace qv_film::stage {

using namespace qv_sim;

std::string zone_tour(StageSet& set) {
    const auto& scout = set.scout;
    struct Stop {
        Biome biome;
        ZoneKind kind;
        StageSet::Wish wish;
    };
    const Stop stops[] = {{Biome::Forge, ZoneKind::Lava, {}},
                          {Biome::Lagoon, ZoneKind::Water, StageSet::not_of(Race::Reptilians)},
                          {Biome::Mycelium, ZoneKind::Spores, StageSet::not_of(Race::Mycelians)},
                          {Biome::Forest, ZoneKind::Grass, StageSet::of(Race::Humans)}};
    std::vector<Place> places;
    for (const auto& [biome, kind, wish] : stops) {
        const auto place = zone_place(scout, biome, kind);
        if (!place) return fmt::format("no free spot in {}", qv_base::name_of(kind));
        places.push_back(*place);
    }
    std::vector<FighterId> cast{set.player};
    for (std::size_t i = 1; i < std::size(stops); ++i) cast.push_back(set.pick({stops[i].wish}));
    set.say("stage: in lava the player {}, in water {}, in spores {}, in grass {} (--follow)", cast[0], cast[1],
            cast[2], cast[3]);
    for (std::size_t i = 0; i < places.size(); ++i) set.put(cast[i], places[i], look_from_zone(scout, places[i]));
    return {};
}

// ---- Grass ----

std::string grass_watch(StageSet& set) {
    const auto& scout = set.scout;
    const auto found =
        find_two_watchers(scout, Biome::Forest, ZoneKind::Grass, set.match.config->fighter.capsule_height / 2);
    if (!found) return "no grass seen from 11 and 13 m";

    const bool shoots = set.plan.scene == Scene::grass_shot;
    const auto hidden = set.pick({StageSet::of(Race::Humans)}), second = set.pick();
    set.say(
        "stage: Human {} hides in grass in room {}{}; the player {} looks from 11 m, fighter {} from 13 m (--follow "
        "{})",
        hidden, found->place.room, shoots ? " and fires into the ground" : "", set.player, second, second);
    const Vec2 way = unit(found->first.at - found->place.at);
    if (shoots)
        set.put(hidden, found->place, scout.floor(found->place.moved(left_of(way) * 3)), Weapon::Rifle);
    else
        set.put(hidden, found->place, scout.eyes(found->place.moved(way * 4)));
    set.put(set.player, found->first, found->target);
    set.put(second, found->second, found->target);
    return {};
}

std::string grass_ambush(StageSet& set) {
    const auto& scout = set.scout;
    std::optional<Place> grass, watcher;
    for (const Room room : scout.rooms_of(Biome::Forest))
        for (const auto& zone : set.match.arena->layouts[room].zones) {
            if (watcher || zone.kind != ZoneKind::Grass) continue;
            grass = Place{room, geom::center(zone.shape)};
            if (!scout.is_free(*grass)) continue;
            for (const float away : {14.0f, 13.5f, 15.0f})
                if (!watcher) watcher = scout.place_round(*grass, away, scout.body(*grass));
        }
    if (!watcher) return "no grass seen from 14 m";

    const Vec3 eyes = scout.eyes(*watcher), target = scout.body(*grass), up = scout.up(eyes);
    const Vec3 right = unit(cross(unit(target - eyes), up));
    const auto hidden = set.pick({StageSet::of(Race::Humans)});
    set.say("stage: Human {} hides in grass in room {} and fires past the player {} at {:.0f} m", hidden, grass->room,
            set.player, distance(target, eyes));
    set.put(hidden, *grass, eyes - right * 1.8f + up * 0.1f, Weapon::Rifle);
    set.put(set.player, *watcher, target);
    return {};
}

std::string own_grass(StageSet& set) {
    const auto& scout = set.scout;
    std::optional<Place> out;
    Place grass;
    for (const Place& place : zone_places(scout, Biome::Forest, ZoneKind::Grass)) {
        const Vec3 look = look_from_zone(scout, place);
        if (scout.sees(place, look)) out = way_out(scout, place, look);
        grass = place;
        if (out) break;
    }
    if (!out) return "no free spot in grass with a way out";

    const auto player = set.player;
    if (set.match.fighters[player].race != Race::Humans)
        set.say("stage: the player is no Human: grass does not hide it (--race humans)");
    set.plan.orders = {
        {.label = "hidden in grass", .tick = 0, .fighter = player},
        {.label = "fires (exposed)", .tick = 150, .fighter = player, .fires = Weapon::Rifle},
        {.label = "holds fire, exposed", .tick = 165, .fighter = player},
        {.label = "out of the grass", .tick = 240, .fighter = player, .at = out},
        {.label = "back in the grass (hidden)", .tick = 300, .fighter = player, .at = grass},
    };
    set.say("stage: the player {} in grass in room {}: {}", player, grass.room, text_of(set.plan.orders));
    set.put(player, grass, look_from_zone(scout, grass));
    set.arm(player, Weapon::Rifle);
    return {};
}

// ---- Water and lava ----

std::string dive(StageSet& set) {
    const auto& scout = set.scout;
    const auto found =
        find_two_watchers(scout, Biome::Lagoon, ZoneKind::Water, set.match.config->fighter.crouch_height / 2);
    if (!found) return "no water seen from 11 and 13 m";

    const bool own = set.match.fighters[set.player].race == Race::Reptilians;
    const auto other = set.pick({own ? StageSet::not_of(Race::Reptilians) : StageSet::of(Race::Reptilians)});
    const auto second = set.pick({StageSet::not_of(Race::Reptilians)});
    const auto diver = own ? set.player : other, first = own ? other : set.player;
    set.plan.orders = {{.label = "dives", .tick = 0, .fighter = diver, .crouch = true},
                       {.label = "stands up", .tick = 240, .fighter = diver}};
    set.say("stage: Reptilian {} in water in room {}; fighter {} looks from 11 m, fighter {} from 13 m (--follow): {}",
            diver, found->place.room, first, second, text_of(set.plan.orders));
    set.put(diver, found->place, scout.eyes(found->first));
    set.put(first, found->first, found->target);
    set.put(second, found->second, found->target);
    return {};
}

namespace {

struct HeatWatch {
    Place lava, out, watcher;
    Vec2 heading;  // from the lava to the watcher
    Vec3 look;
};

// From so far away that both the lava and the way out of it are in the picture.
std::optional<HeatWatch> watch_heat(const Scout& scout, Place lava, Place out, float away) {
    const Vec3 in = scout.body(lava), beside = scout.body(out);
    const Place middle{lava.room, (lava.at + out.at) * 0.5f};
    for (int i = 0; i < 32; ++i) {
        const Vec2 way = heading(i, 32);
        const Place watcher = middle.moved(way * away);
        if (!scout.is_open(watcher)) continue;
        const Vec3 feet = scout.floor(watcher), eyes = scout.eyes(watcher);
        for (const float degrees : {6.8754935f, 4.5836624f, 9.167325f}) {
            const Vec3 look = eyes + turned_about(scout.up(feet), (in + beside) / 2 - eyes, degrees);
            if (scout.frames(feet, look, {in, beside})) return HeatWatch{lava, out, watcher, way, look};
        }
    }
    return {};
}

// A point far from the lava, across the view of the watcher.
Vec3 heat_target(const Scout& scout, const HeatWatch& watch) {
    std::vector<Vec2> headings;
    for (int i = 0; i < 16; ++i) headings.push_back(heading(i, 16));
    std::ranges::stable_sort(headings, {}, [&](Vec2 way) { return std::abs(dot(way, watch.heading)); });
    const Vec3 eyes = scout.eyes(watch.lava);
    std::optional<Vec3> reached;
    for (const float away : {12.0f, 10.0f, 8.0f, 6.0f})
        for (const Vec2 way : headings) {
            const Place place = watch.lava.moved(way * away);
            if (!scout.inside(place.at) || !scout.clear(eyes, scout.eyes(place))) continue;
            if (scout.sees(watch.lava, scout.eyes(place))) return scout.eyes(place);
            if (!reached) reached = scout.eyes(place);
        }
    return reached.value_or(scout.eyes(watch.lava.moved(left_of(watch.heading) * 6)));
}

}  // namespace

std::string heat(StageSet& set) {
    const auto& scout = set.scout;
    std::vector<std::pair<Place, Place>> ways;
    for (const Place& lava : zone_places(scout, Biome::Forge, ZoneKind::Lava))
        if (const auto out = way_out(scout, lava)) ways.emplace_back(lava, *out);
    std::optional<HeatWatch> found;
    for (const float away : {20.0f, 19.0f, 21.0f, 18.0f, 22.0f, 17.0f, 16.0f, 15.0f})
        for (const auto& [lava, out] : ways)
            if (!found) found = watch_heat(scout, lava, out, away);
    if (!found) return "no lava seen from 15 to 22 m";

    const bool own = set.match.fighters[set.player].race == Race::Robots;
    const auto other = set.pick({own ? StageSet::not_of(Race::Robots) : StageSet::of(Race::Robots)});
    const auto robot = own ? set.player : other, watcher = own ? other : set.player;
    set.plan.orders = {{.label = "in lava", .tick = 0, .fighter = robot},
                       {.label = "fires hot", .tick = 400, .fighter = robot, .fires = Weapon::Rifle},
                       {.label = "holds fire", .tick = 460, .fighter = robot},
                       {.label = "out of the lava", .tick = 500, .fighter = robot, .at = found->out}};
    set.say(
        "stage: Robot {} in lava in room {}, fighter {} watches from {:.0f} m (--follow {}): {}; shots: in lava 480, "
        "2 s out 620, 6 s out 860",
        robot, found->lava.room, watcher, distance(scout.floor(found->watcher), scout.floor(found->lava)), watcher,
        text_of(set.plan.orders));
    set.put(robot, found->lava, heat_target(scout, *found));
    set.put(watcher, found->watcher, found->look);
    set.arm(robot, Weapon::Rifle);
    set.match.fighters[robot].gun(Weapon::Rifle)->value().reserve = 0;
    return {};
}

// ---- Spores and the decoy ----

std::string spore_cloud(StageSet& set) {
    const auto& scout = set.scout;
    const auto cloud = zone_place(scout, Biome::Mycelium, ZoneKind::Spores);
    if (!cloud) return "no free spot in spores";
    const auto in_spores = [&](Vec2 at) {
        return std::ranges::any_of(set.match.arena->layouts[cloud->room].zones, [&](const auto& zone) {
            return zone.kind == ZoneKind::Spores && geom::contains(zone.shape, at);
        });
    };
    const Vec2 inwards = unit(scout.middle() - cloud->at);
    std::optional<Place> beside;
    for (const Vec2 way : {inwards * -1, left_of(inwards), right_of(inwards), inwards})
        for (int i = 1; i < 40 && !beside; ++i)
            if (const Place place = cloud->moved(way * (0.5f * static_cast<float>(i)));
                !in_spores(place.at) && !in_spores(place.at - way * 1.5f) && scout.is_free(place))
                beside = place;
    if (!beside) return "no place out of the cloud";

    const auto other = set.pick({StageSet::not_of(Race::Mycelians)});
    set.say("stage: the player {} stands in spores in room {}; fighter {} beside, out of the cloud (--follow {})",
            set.player, cloud->room, other, other);
    const Vec3 look = scout.eyes(cloud->moved(inwards * 8));
    set.put(set.player, *cloud, look).mirage_of = set.player;
    set.put(other, *beside, look).mirage_of = set.player;
    return {};
}

namespace {

struct Mirror {
    Place mycelian, player, second;
    Vec3 look;
};

// From the side one sees both the Mycelian and the point across the middle where its decoy stands.
std::optional<Mirror> watch_mirror(const Scout& scout, Place mycelian, Place decoy, Vec2 across) {
    const Place middle{mycelian.room, scout.middle()};
    const Vec3 centre = scout.eyes(middle), own = scout.body(mycelian), false_one = scout.body(decoy);
    for (const Vec2 aside : {left_of(across), right_of(across)})
        for (const float away : {6.0f, 7.0f, 5.0f, 8.0f, 9.0f})
            for (const float beside : {1.5f, -1.5f, 2.5f, -2.5f}) {
                const Place player = middle.moved(aside * away), second = player.moved(across * beside);
                if (!scout.is_open(player) || !scout.is_open(second) ||
                    !scout.frames(scout.floor(second), centre, {own}, scout.body(player)))
                    continue;
                for (const Vec3 look : {centre, (own + centre) / 2, (centre + false_one) / 2})
                    if (scout.frames(scout.floor(player), look, {own, false_one}, scout.body(second)))
                        return Mirror{mycelian, player, second, look};
            }
    return {};
}

std::optional<Mirror> find_mirror(const Scout& scout) {
    for (const Room room : scout.rooms_of(Biome::Mycelium))
        for (int i = 0; i < 16; ++i)
            for (const float away : {3.5f, 3.0f, 4.0f, 4.5f, 2.5f, 5.0f}) {
                const Place middle{room, scout.middle()};
                const Place mycelian = middle.moved(heading(i, 16) * away),
                            decoy = middle.moved(heading(i, 16) * -away);
                if (!scout.is_open(mycelian) || !scout.is_open(decoy)) continue;
                if (auto found = watch_mirror(scout, mycelian, decoy, heading(i, 16))) return found;
            }
    return {};
}

}  // namespace

std::string mirror_decoy(StageSet& set) {
    const auto& scout = set.scout;
    const auto found = find_mirror(scout);
    if (!found) return "no Mycelium room with a free mirror point seen from the side";

    const auto first = set.pick({StageSet::of(Race::Mycelians)}), second = set.pick({StageSet::of(Race::Mycelians)});
    set.say(
        "stage: Mycelian {} stands in room {}, his decoy across the middle; the player {} looks from the side, "
        "Mycelian {} beside (--follow {})",
        first, found->mycelian.room, set.player, second, second);
    const Vec3 middle = scout.eyes({found->mycelian.room, scout.middle()});
    set.put(first, found->mycelian, middle);
    set.put(set.player, found->player, found->look);
    set.put(second, found->second, middle);
    return {};
}

// ---- Under a tree ----

std::string canopy(StageSet& set) {
    const auto& scout = set.scout;
    std::optional<Place> stand;
    Vec2 way;
    float lowest = std::numeric_limits<float>::max();
    for (const Room room : scout.rooms_of(Biome::Forest))
        for (const auto& piece : set.match.arena->layouts[room].pieces) {
            const auto& trunk = piece.solid;
            if (piece.prop != PropKind::TreeTrunk || trunk.form != geom::Form::Cylinder || trunk.half.z >= lowest)
                continue;
            for (int i = 0; i < 16; ++i) {
                const Vec2 out = heading(i, 16);
                const Place place{room, Vec2{trunk.center.x, trunk.center.y} + out * (trunk.half.x + 2.6f)};
                if (!scout.is_free(place) || !scout.is_free(place.moved(out * 3))) continue;
                stand = place;
                way = out;
                lowest = trunk.half.z;
                break;
            }
        }
    if (!stand) return "no tree with room in front of it";
    set.say("stage: the player {} stands under a tree in room {}, its back to the trunk", set.player, stand->room);
    set.put(set.player, *stand, scout.eyes(stand->moved(way * 10)));
    return {};
}

}  // namespace qv_film::stage

#include <algorithm>
#include <cmath>
#include <fmt/format.h>

#include "qv_film/run.hpp"
#include "qv_film/stage/catalogue.hpp"
#include "qv_sim/config/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/geom/turned.hpp"
#include "qv_sim/sim/fighter.hpp"

// Where shots land: on crystals that throw them back, on the floor, in water, on a wall.
namespace qv_film::stage {
namespace {

using namespace qv_sim;

// A shot that meets a crystal at a slant.
struct CrystalShot {
    Place shooter;
    Vec2 away;  // from the crystal
    Vec3 eyes, aim, contact;
    Vec3 mirrored;  // the direction after the bounce
};

// Calls `accept` for each possible shot until it returns true.
template <class Accept>
bool try_crystal_shots(const Scout& scout, Accept accept) {
    for (const Room room : scout.rooms_of(Biome::CrystalCanyon))
        for (const auto& piece : scout.match.arena->layouts[room].pieces) {
            if (piece.material != arena::Material::Crystal) continue;
            const Vec3 crystal = point_in_room(*scout.match.arena, scout.match.cube, room, piece.solid.center);
            for (int i = 0; i < 16; ++i)
                for (const float distance_away : {7.0f, 9.0f, 5.5f}) {
                    CrystalShot shot{.away = heading(i, 16)};
                    const Place centre{room, {piece.solid.center.x, piece.solid.center.y}};
                    shot.shooter = centre.moved(shot.away * distance_away);
                    if (!scout.is_open(shot.shooter)) continue;
                    shot.eyes = scout.eyes(shot.shooter);
                    const Vec3 up = scout.up(shot.eyes);
                    shot.aim = crystal + up * std::clamp(dot(shot.eyes - crystal, up), 0.0f, 0.6f);
                    const Vec3 way = unit(shot.aim - shot.eyes);
                    const auto hit = arena::cast_ray(scout.site, arena::For::Shot, shot.eyes, way,
                                                     distance(shot.aim, shot.eyes) + 1);
                    if (!hit || hit->obstacle != arena::Obstacle::Prop || hit->material != arena::Material::Crystal)
                        continue;
                    const float slant = dot(way, hit->normal);
                    if (!(slant > -0.85f && slant <= -0.45f)) continue;
                    shot.contact = shot.eyes + way * hit->distance;
                    shot.mirrored = way - hit->normal * (2 * slant);
                    if (accept(shot)) return true;
                }
        }
    return false;
}

}  // namespace

std::string shot_at_crystal(StageSet& set) {
    const auto& scout = set.scout;
    CrystalShot shot;
    Place watcher;
    const bool found = try_crystal_shots(scout, [&](const CrystalShot& possible) {
        for (const Vec2 aside : {left_of(possible.away), right_of(possible.away)}) {
            watcher = possible.shooter.moved(aside * 3 + possible.away * 1.5f);
            if (!scout.is_open(watcher) || !scout.sees(watcher, possible.contact)) continue;
            shot = possible;
            return true;
        }
        return false;
    });
    if (!found) return "no crystal to shoot at a slant";

    const Weapon weapon = set.plan.scene == Scene::ricochet ? Weapon::Rifle : Weapon::Railgun;
    const auto shooter = set.pick();
    set.say("stage: fighter {} fires a {} at a crystal in room {}, the player {} beside", shooter, weapon_name(weapon),
            watcher.room, set.player);
    set.put(shooter, shot.shooter, shot.aim, weapon);
    set.put(set.player, watcher, shot.contact);
    return {};
}

std::string rebound(StageSet& set) {
    const auto& scout = set.scout;
    CrystalShot shot;
    Place target;
    const bool found = try_crystal_shots(scout, [&](const CrystalShot& possible) {
        const Vec3 up = scout.up(possible.eyes), leaves = possible.contact + possible.mirrored * 0.1f;
        const auto across = [&](Vec3 way) { return unit(way - up * dot(way, up)); };
        for (const float flown : {5.0f, 6.0f, 4.0f, 7.0f}) {
            const Vec3 reached = possible.contact + possible.mirrored * flown;
            const Vec3 at = arena::room_coords(scout.site, possible.shooter.room, reached);
            target = {possible.shooter.room, {at.x, at.y}};
            if (!(at.z >= 0.6f && at.z < 1.7f) || !scout.is_open(target) || !scout.clear(leaves, reached)) continue;
            // The bullet has to arrive from well aside of the shooter.
            const Vec3 eyes = scout.eyes(target);
            if (dot(across(possible.contact - eyes), across(possible.eyes - eyes)) >= 0.6f) continue;
            if (!scout.sees(target, possible.eyes)) continue;
            shot = possible;
            return true;
        }
        return false;
    });
    if (!found) return "no crystal that bounces into a free place";

    const auto shooter = set.pick();
    set.say("stage: fighter {} fires a rifle at a crystal in room {}; the bullets bounce into the player {}", shooter,
            target.room, set.player);
    set.put(shooter, shot.shooter, shot.aim, Weapon::Rifle);
    set.put(set.player, target, shot.eyes);
    return {};
}

// ---- The floor, and a wall where one fits ----

namespace {

struct FloorShot {
    Place target, shooter, watcher;
    Vec3 mark;  // what is seen of the impact
};

std::optional<FloorShot> floor_shot(const Scout& scout, Place target, bool water) {
    const auto& zones = scout.match.arena->layouts[target.room].zones;
    const bool in_water = std::ranges::any_of(
        zones, [&](const auto& zone) { return zone.kind == ZoneKind::Water && geom::contains(zone.shape, target.at); });
    if (water ? !in_water : !scout.outside_zones(target)) return {};
    const Vec3 mark = scout.over(target, 0.4f);
    for (int i = 0; i < 8; ++i) {
        const Vec2 way = heading(i, 8);
        const Place shooter = target.moved(way * 6);
        if (!scout.is_open(shooter) || !scout.clear(scout.eyes(shooter), scout.over(target, 0.05f))) continue;
        for (const Vec2 aside : {left_of(way), right_of(way)})
            if (const Place watcher = target.moved(aside * 5 - way);
                scout.is_open(watcher) && scout.sees(watcher, mark))
                return FloorShot{target, shooter, watcher, mark};
    }
    return {};
}

std::optional<FloorShot> find_floor_shot(const Scout& scout, std::span<const Room> rooms, bool water) {
    for (const Room room : rooms)
        for (float u = 4; u < scout.side - 4; u += 1.5f)
            for (float v = 4; v < scout.side - 4; v += 1.5f)
                if (auto found = floor_shot(scout, {room, {u, v}}, water)) return found;
    return {};
}

struct WallShot {
    Place shooter;
    Vec3 impact;
    Vec3 look;  // of the watcher, who now has two marks to see
};

std::optional<WallShot> find_wall_shot(const Scout& scout, const FloorShot& floor) {
    const float gate = scout.match.config->arena.gate_center_offset;
    const Room room = floor.target.room;
    struct Wall {
        Vec2 along, inward;
    };
    for (const auto& [along, inward] : {Wall{{0, 1}, {1, 0}}, Wall{{1, 0}, {0, 1}}})
        for (const float place : {gate - 5, gate + 5, gate - 7, gate + 7, 3.0f, scout.side - 3}) {
            const Vec3 impact = scout.over({room, along * place + inward * 0.1f}, 1.3f);
            const Vec3 mark = scout.over({room, along * place + inward * 0.7f}, 1.3f);
            const Vec3 look = (mark + floor.mark) / 2;
            for (const float away : {6.0f, 8.0f, 5.0f}) {
                const Place shooter{room, along * (place + 1.5f) + inward * away};
                if (!scout.is_open(shooter)) continue;
                const Vec3 eyes = scout.eyes(shooter);
                const float range = distance(impact, eyes);
                const auto hit =
                    arena::cast_ray(scout.site, arena::For::Shot, eyes, (impact - eyes) / range, range + 1);
                if (hit && hit->obstacle == arena::Obstacle::SeamWall && std::abs(hit->distance - range) < 0.6f &&
                    scout.sees(floor.watcher, mark) &&
                    scout.frames(scout.floor(floor.watcher), look, {mark, floor.mark}))
                    return WallShot{shooter, impact, look};
            }
        }
    return {};
}

}  // namespace

std::string impacts(StageSet& set) {
    const auto& scout = set.scout;
    const bool water = set.plan.scene == Scene::splash;
    const auto& races = set.match.config->races;
    const Race race = set.match.fighters[set.player].race;
    if (!water && !races.home_face(race)) return fmt::format("the race {} is not of a face", qv_base::name_of(race));
    const Biome biome = water ? Biome::Lagoon : races.race(race).home_biome;
    const auto rooms = scout.rooms_of(biome);
    const auto floor = find_floor_shot(scout, rooms, water);
    if (!floor) return "no clear spot on the floor to shoot at, seen from aside";

    const auto wall = find_wall_shot(scout, *floor);
    const auto shooter = set.pick();
    set.put(shooter, floor->shooter, scout.floor(floor->target), Weapon::Rifle);
    std::string at_wall;
    if (wall) {
        const auto other = set.pick();
        set.put(other, wall->shooter, wall->impact, Weapon::Rifle);
        at_wall = fmt::format(", fighter {} at the seam wall", other);
    }
    set.say("stage: fighter {} fires at the {} of room {} ({}){}; the player {} looks from the side", shooter,
            water ? "water" : "floor", floor->target.room, qv_base::name_of(biome), at_wall, set.player);
    set.put(set.player, floor->watcher, wall ? wall->look : floor->mark);
    return {};
}

}  // namespace qv_film::stage

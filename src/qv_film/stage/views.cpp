#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <fmt/ranges.h>

#include "qv_cube/cube.hpp"
#include "qv_cube/geometry.hpp"
#include "qv_film/stage/catalogue.hpp"
#include "qv_film/stage/lanes.hpp"
#include "qv_sim/arena/passage.hpp"
#include "qv_sim/config/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/fighter.hpp"

// How the arena is built, and what turns: edges, corners, gates, walls that some pass, layers.
namespace qv_film::stage {

using namespace qv_sim;

namespace {

// The rooms of the player's own colour. None where its race has no face.
std::vector<Room> home_rooms(const StageSet& set) {
    const auto& races = set.match.config->races;
    const Race race = set.match.fighters[set.player].race;
    return races.home_face(race) ? set.scout.rooms_of(races.race(race).home_biome) : std::vector<Room>{};
}

std::string no_home(const StageSet& set) {
    return fmt::format("the race {} is not of a face", qv_base::name_of(set.match.fighters[set.player].race));
}

float gate_of(const StageSet& set, Room room, std::size_t across) {
    return set.match.arena->frames[room].gate_center[across];
}

std::vector<Vec2> offsets(int reach) {
    std::vector<Vec2> all;
    const auto next = [](int i) { return i > 0 ? -i : 1 - i; };
    for (int u = 0; std::abs(u) <= reach; u = next(u))
        for (int v = 0; std::abs(v) <= reach; v = next(v))
            all.push_back({static_cast<float>(u), static_cast<float>(v)});
    return all;
}

}  // namespace

std::string arena_view(StageSet& set) {
    const auto& scout = set.scout;
    const auto rooms = home_rooms(set);
    if (rooms.empty()) return no_home(set);
    const Room room = rooms.front();
    const float side = scout.side, edge = set.match.config->arena.edge_radius, gate = gate_of(set, room, 1);

    Place place{room, {}}, looks{room, {}};
    switch (set.plan.scene) {
        case Scene::ridge: place.at = {side + 2, gate}, looks.at = {side + edge * 0.70710677f, gate}; break;
        case Scene::corner:
            place.at = {side - 4, side - 4};
            looks.at = Vec2{side, side} + Vec2{1, 1} * (edge / 1.7320508f);
            break;
        case Scene::gate: place.at = {9, gate}, looks.at = {0, gate}; break;
        default: place.at = {3, gate + 0.6f}, looks.at = {-14, gate}; break;
    }
    Vec3 target = scout.eyes(looks);
    if (set.plan.scene == Scene::ridge)
        target = scout.floor({room, {side + edge, gate}}) - scout.up(scout.floor({room, scout.middle()})) * 6;
    else
        for (const Vec2 offset : offsets(3))
            if (const Place near = place.moved(offset); scout.is_free(near) && scout.sees(near, target)) {
                place = near;
                break;
            }
    set.say("stage: the player {} in room {} at [{}, {}] looks at [{}, {}]", set.player, room, place.at.x, place.at.y,
            looks.at.x, looks.at.y);
    set.put(set.player, place, target);
    return {};
}

std::string far_wall(StageSet& set) {
    const auto& scout = set.scout;
    const bool edge = set.plan.scene == Scene::edge_room;
    auto rooms = home_rooms(set);
    if (rooms.empty()) return no_home(set);
    const auto& geometry = qv_cube::geometry(set.match.cube.size);
    const auto kind = edge ? qv_cube::BlockKind::edge : qv_cube::BlockKind::centre;
    const auto found = std::ranges::find_if(
        rooms, [&](Room room) { return geometry.block_kinds[geometry.room_blocks[room]] == kind; });
    if (found == rooms.end()) return fmt::format("the Cube {0}×{0}×{0} has no such room", set.match.cube.size);

    // From the ridge, or from a wall with a gate, across the room to the gate that lies opposite.
    const Room room = *found;
    const auto& frame = set.match.arena->frames[room];
    const std::size_t along = edge && frame.ridge[0] ? 0 : 1;
    const auto at = [&](float across, float away) { return along == 1 ? Vec2{across, away} : Vec2{away, across}; };
    const float gate = frame.gate_center[1 - along];
    Place place{room, at(gate, edge ? scout.side - 1 : 7)};
    const Place looks{room, at(gate, edge ? 0 : scout.side)};
    auto near = offsets(4);
    std::ranges::stable_sort(near, {}, [](Vec2 offset) { return dot(offset, offset); });
    for (const Vec2 offset : near)
        if (scout.is_free(place.moved(offset))) {
            place = place.moved(offset);
            break;
        }
    set.say("stage: the player {} in room {} ({}) at [{}, {}] looks at [{}, {}]", set.player, room,
            edge ? "Edge" : "Center", place.at.x, place.at.y, looks.at.x, looks.at.y);
    set.put(set.player, place, scout.eyes(looks));
    return {};
}

// ---- Walls that some walk through ----

namespace {

bool is_white(const Scout& scout, Room room) { return scout.biome(room) == Biome::Regolith; }

std::vector<qv_cube::Neighbour> over_seams(const StageSet& set, Room room) {
    std::vector<qv_cube::Neighbour> seams;
    for (const auto& next : qv_cube::neighbours(set.match.cube, room))
        if (next.border == qv_cube::Border::seam) seams.push_back(next);
    return seams;
}

std::string_view colour(const Scout& scout, Room room) { return is_white(scout, room) ? "white" : "other"; }

std::vector<Room> corner_rooms(const StageSet& set) {
    const auto& scout = set.scout;
    auto rooms = scout.rooms();
    const auto fits = [&](Room room) {
        if (set.plan.scene != Scene::phase_marks) return is_white(scout, room);
        const auto seams = over_seams(set, room);
        return !is_white(scout, room) && seams.size() == 2 &&
               is_white(scout, seams[0].room) != is_white(scout, seams[1].room);
    };
    std::erase_if(rooms, [&](Room room) { return !fits(room); });
    if (set.plan.scene == Scene::phase_marks_dark) set.sort_by_darkness(rooms);
    // A wall on the plane of the next turn comes first, and a room that does not turn with it.
    if (const auto* twist = set.next_twist(60); twist && set.plan.scene == Scene::phase_marks_home)
        std::ranges::stable_sort(rooms, {}, [&](Room room) {
            const auto seams = over_seams(set, room);
            const bool on_plane = std::ranges::find(seams, twist->move.axis, &qv_cube::Neighbour::axis) != seams.end();
            return std::pair(!on_plane, set.layer_of(room, twist->move.axis) == twist->move.layer);
        });
    return rooms;
}

}  // namespace

std::string seam_corner(StageSet& set) {
    set.idle_in_light = set.plan.scene == Scene::phase_marks_dark;
    const auto& scout = set.scout;
    constexpr Vec2 places[] = {{7, 7}, {8, 8}, {6, 6}, {7.5f, 6.5f}, {6.5f, 7.5f}, {9, 9}};
    std::optional<Place> place;
    Vec3 target;
    for (const Room room : corner_rooms(set)) {
        target = scout.over({room, {0.8f, 0.8f}}, 1);
        for (const Vec2 at : places)
            if (!place && scout.is_free({room, at}) && scout.sees({room, at}, target)) place = Place{room, at};
        if (place) break;
    }
    if (!place) return "no room with a view of its seam walls";

    const Tick now = set.match.tick;
    std::vector<std::string> behind;
    for (const auto& next : over_seams(set, place->room))
        behind.push_back(fmt::format("{} ({}, plane {})", next.room, colour(scout, next.room), next.axis));
    std::string turn = "no turn";
    if (const auto* twist = set.next_twist(60))
        turn = fmt::format("turn {} on plane {}: warning +{}, turning +{}…+{} (middle +{})",
                           qv_cube::move_name(set.match.cube.size, twist->move), twist->move.axis, twist->warn - now,
                           twist->seal - now, twist->commit - now, (twist->seal + twist->commit) / 2 - now);
    const auto dark = set.dark_at(place->room);
    set.say(
        "stage: the player {} in room {} ({}) looks at the meeting of its seam walls, behind them rooms {}; dark from "
        "+{}; {}",
        set.player, place->room, colour(scout, place->room), fmt::join(behind, ", "),
        dark ? fmt::format("Some({})", *dark - now) : "None", turn);
    set.put(set.player, *place, target);
    set.keep_in_rooms();
    return {};
}

namespace {

struct WallWalk {
    Room room = 0;
    arena::Crossing crossing;
    Vec3 along;  // the wall, away from the gate
    Place watcher;
    Vec3 look;
};

// From the gate one looks along the wall and sees both sides of it.
std::optional<WallWalk> watch_crossing(const StageSet& set, Room room, map::RoomSide side, float along) {
    const auto& scout = set.scout;
    const auto crossing = arena::crossing_at(scout.site, room, side, along);
    const auto before = arena::crossing_at(scout.site, room, side, along - 1);
    if (!crossing || !before) return {};
    const Vec3 up = scout.up(crossing->near), into_room = crossing->into_room;
    WallWalk walk{room, *crossing, unit(crossing->near - before->near), {}, {}};
    const Vec3 start = crossing->near + into_room * 0.4f;
    if (!scout.clear(start + up, crossing->near + up)) return {};

    const Vec3 near = crossing->near + up * 0.9f, far = crossing->far + up * 0.9f;
    const Vec3 middle = (crossing->near + crossing->far) / 2;
    const float to_gate = set.match.config->arena.gate_center_offset - along;
    for (const float aside : {0.05f, -0.05f}) {
        const Vec3 feet = middle + walk.along * to_gate + into_room * aside;
        for (const float off : {0.0f, 1.0f, -1.0f, 2.0f, -2.0f, 3.0f, -3.0f}) {
            walk.look = middle + into_room * off + up * 1.2f;
            if (!scout.frames(feet, walk.look, {near, far})) continue;
            const Vec3 at = arena::room_coords(scout.site, room, feet);
            walk.watcher = {room, {at.x, at.y}};
            return walk;
        }
    }
    return {};
}

std::optional<WallWalk> find_crossing(const StageSet& set) {
    for (const Room room : set.scout.rooms())
        for (const auto& next : qv_cube::neighbours(set.match.cube, room)) {
            if (next.border != qv_cube::Border::seam || !arena::is_soft_border(*set.match.arena, room, next)) continue;
            const auto side = arena::side_towards(set.scout.site, room, next);
            for (const float along : {6.2f, 5.8f, 6.6f, 5.4f, 5.0f, 7.0f})
                if (auto walk = watch_crossing(set, room, side, along)) return walk;
        }
    return {};
}

}  // namespace

std::string through_wall(StageSet& set) {
    const auto& scout = set.scout;
    const auto walk = find_crossing(set);
    if (!walk) return "no seam wall seen from its gate on both sides";

    const auto selenite = set.pick({StageSet::of(Race::Selenites)});
    set.say(
        "stage: Selenite {} walks into the wall of room {} and phases; the player {} looks along the wall from the "
        "gate (--follow {})",
        selenite, walk->room, set.player, selenite);
    const auto& [near, far, into_room] = walk->crossing;
    const Vec3 start = near + into_room * 0.4f, up = scout.up(start);
    const Vec3 at = arena::room_coords(scout.site, walk->room, start);
    const Place place{walk->room, {at.x, at.y}};
    if (set.plan.scene == Scene::phase) {
        set.put(selenite, place, start - into_room * 4 + up * scout.eye_height).walks = true;
    } else {
        const Vec3 right = cross(walk->along, up);
        set.put(selenite, place, start + walk->along * 12 + up * scout.eye_height).strafe =
            dot(right, into_room) < 0 ? 1.0f : -1.0f;
    }
    set.put(set.player, walk->watcher, walk->look);
    return {};
}

// ---- Turns ----

namespace {

// A row of shooters from the start of the lane on, away from the watcher.
std::vector<Place> shooting_row(const Scout& scout, const WatchedLane& found) {
    const auto& [lane, watcher, look] = found;
    Vec2 aside = left_of(lane.way());
    if (dot(aside, watcher.at - lane.start.at) > 0) aside = aside * -1;
    std::vector<Place> row{lane.start};
    for (const float away : {1.5f, 3.0f, 4.5f}) {
        const Place place = lane.start.moved(aside * away);
        if (scout.is_open(place) && scout.clear(scout.eyes(place), scout.eyes(place.moved(lane.way() * lane.length()))))
            row.push_back(place);
    }
    return row;
}

}  // namespace

std::string turning_layer(StageSet& set) {
    const auto& scout = set.scout;
    const auto* twist = set.next_twist(0);
    if (!twist) return "no turn announced at the start of the fight";
    const auto axis = twist->move.axis;
    const float half = static_cast<float>(set.match.cube.size) * scout.side / 2;
    auto rooms = scout.rooms();
    std::erase_if(rooms, [&](Room room) {
        return set.layer_of(room, axis) != twist->move.layer ||
               std::abs(scout.floor({room, scout.middle()})[axis]) >= half;
    });
    const auto found = first_of({16, 14, 12}, [&](float length) { return lane_watched(scout, rooms, length); });
    if (!found) return "no clear lane in the turning half";

    const auto& [lane, watcher, look] = *found;
    std::vector<std::size_t> shooters;
    for (const Place& place : shooting_row(scout, *found)) {
        const Weapon weapon = shooters.size() % 2 == 0 ? Weapon::Rifle : Weapon::Pistol;
        shooters.push_back(set.pick());
        set.put(FighterId(shooters.back()), place, scout.eyes(place.moved(lane.way() * lane.length())), weapon);
    }
    const Tick now = set.match.tick;
    set.say("stage: fighters [{}] fire along room {}; the layer {} turns from +{} to +{} (middle +{})",
            fmt::join(shooters, ", "), lane.start.room, qv_cube::move_name(set.match.cube.size, twist->move),
            twist->seal - now, twist->commit - now, (twist->seal + twist->commit) / 2 - now);
    set.put(set.player, watcher, look);
    set.keep_in_rooms();
    return {};
}

namespace {

// Whether a coordinate lies on a plane between layers that the turning layer slides along.
bool on_cut(const StageSet& set, const qv_cube::Move& move, float at) {
    const int size = set.match.cube.size, layer = move.layer;
    const auto near = [&](int plane) {
        return std::abs(at - static_cast<float>(2 * plane - size) * set.scout.side / 2) <= 0.5f;
    };
    return near(std::max(layer, 1)) || (layer >= 1 && layer + 1 < size && near(layer + 1));
}

std::optional<Place> watch_gate(const Scout& scout, Place gate, Vec2 inward) {
    const Vec3 target = scout.eyes(gate);
    for (const float away : {6.0f, 5.0f, 7.0f, 4.5f})
        for (const float aside : {0.0f, 1.0f, -1.0f, 2.0f, -2.0f})
            if (const Place place = gate.moved(inward * away + left_of(inward) * aside);
                scout.is_free(place) && scout.sees(place, target))
                return place;
    return {};
}

}  // namespace

std::string veil(StageSet& set) {
    const auto& scout = set.scout;
    const auto* twist = set.next_twist(60);
    if (!twist) return "no turn announced at the start of the fight";
    const auto& move = twist->move;
    const float offset = set.match.config->arena.gate_center_offset;
    std::optional<Place> place;
    Place gate;
    for (const Room room : scout.rooms()) {
        if (place || set.layer_of(room, move.axis) == move.layer) continue;
        for (const bool first : {true, false}) {
            const Place possible{room, first ? Vec2{0, offset} : Vec2{offset, 0}};
            if (place || !on_cut(set, move, scout.floor(possible)[move.axis])) continue;
            place = watch_gate(scout, possible, first ? Vec2{1, 0} : Vec2{0, 1});
            gate = possible;
        }
    }
    if (!place) return "no gate on the cutting plane to look at";

    const Tick now = set.match.tick;
    set.say(
        "stage: the player {} in room {} looks at the gate on the plane of the turn {}: warning from +{}, turning "
        "+{}…+{} (middle +{})",
        set.player, place->room, qv_cube::move_name(set.match.cube.size, move), twist->warn - now, twist->seal - now,
        twist->commit - now, (twist->seal + twist->commit) / 2 - now);
    set.put(set.player, *place, scout.eyes(gate));
    return {};
}

}  // namespace qv_film::stage

#include "qv_ai/bot/ways.hpp"

#include <algorithm>
#include <functional>

#include "qv_ai/bot/harm.hpp"
#include "qv_sim/arena/passage.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/geom/line.hpp"
#include "qv_sim/nav/gate.hpp"
#include "qv_sim/nav/path.hpp"

namespace qv_ai::bot {

namespace {

using qv_cube::Neighbour;
using qv_sim::arena::Ends;
using qv_sim::config::Biome;
using qv_sim::config::RaceTrait;
using qv_sim::config::ZoneKind;

constexpr float dark_room = 60;  // the detour that avoiding one is worth, metres
constexpr float off_posts = 1;
constexpr float past_gate = 1;
constexpr float at_point = 0.5f;
constexpr float max_floor_cost = 100;  // what a metre of floor can cost
constexpr float infinite = std::numeric_limits<float>::infinity();

qv_cube::RoomSet usable_rooms(const Here& here) { return here.seen.lit - here.seen.avoid; }

// The part of a gate that one walks through without touching its posts.
Ends gate_of(const Here& here, Room room, const Neighbour& next) {
    const auto side = qv_sim::arena::side_towards(here.site, room, next);
    const Ends ends = qv_sim::arena::gate_ends(here.site, room, side);
    const Vec3 way = ends.to - ends.from;
    const Vec3 step = way * (off_posts / std::max(length(way), 2 * off_posts));
    return {ends.from + step, ends.to - step};
}

// Where a border is crossed with the least detour.
Vec3 best_crossing(const Ends& border, Vec3 from, Vec3 to) {
    constexpr int parts = 8;
    Vec3 best;
    float shortest = std::numeric_limits<float>::infinity();
    for (int i = 0; i <= parts; ++i) {
        const Vec3 point = border.from + (border.to - border.from) * (static_cast<float>(i) / parts);
        const float way = distance(from, point) + distance(point, to);
        if (way >= shortest) continue;
        shortest = way;
        best = point;
    }
    return best;
}

// ---- Inside a room ----

bool is_home_biome(const Here& here, Biome biome) {
    return here.config.races.race(here.self().race).home_biome == biome;
}

qv_sim::nav::Weights weights_in(const Here& here, Room room, bool in_hurry) {
    const auto& profile = here.profile;
    if (!here.config.biomes.biome_features) return {};
    const bool healthy = hp(here.self().health) >= profile.lava_rush_health;
    const float rush = in_hurry && healthy ? profile.lava_rush_cost : profile.lava_cost;
    const float lava = !is_frail(here) ? rush : in_hurry ? max_floor_cost : infinite;
    qv_sim::nav::Weights weights;
    switch (biome_of(here, room)) {
        case Biome::Forge: weights.lava = has_trait(here, RaceTrait::LavaProof) ? 1 : lava; break;
        case Biome::ServerRoom: weights.lava = is_home_biome(here, Biome::ServerRoom) ? 1 : lava; break;
        case Biome::Mycelium: weights.spores = has_trait(here, RaceTrait::SporeDecoy) ? 1 : profile.spore_cost; break;
        case Biome::Lagoon:
            weights.water = has_trait(here, RaceTrait::WaterWalker)
                                ? 1
                                : 1 / std::max(here.config.biomes.lagoon.speed_factor, 0.1f);
            break;
        case Biome::Reactor:
        case Biome::Garden: weights.lava = is_frail(here) ? lava : 1; break;
        default: break;
    }
    return weights;
}

bool is_plain(const qv_sim::nav::Weights& weights) {
    return weights.water == 1 && weights.lava == 1 && weights.spores == 1;
}

// Adds the way to a place in the bot's own room, to be walked before what is already planned.
void add_leg(Walk& walk, const Here& here, Vec2 to) {
    thread_local qv_sim::nav::Search search;
    const Room room = here.self().room;
    const auto& grid = walking_grid(here);
    const Vec2 from = own_spot(here).at;
    to = qv_sim::nav::nearest_free_point(grid, to);
    const auto weights = weights_in(here, room, walk.in_hurry);
    const bool straight = is_plain(weights) && qv_sim::nav::line_free(grid, from, to);
    if (straight || !qv_sim::nav::find_path(grid, weights, !walk.in_hurry, search, from, to)) {
        walk.barred = !straight && weights.lava == infinite;
        walk.points.push_back({room, to});
        return;
    }
    for (auto point = search.points.rbegin(); point != search.points.rend(); ++point)
        walk.points.push_back({room, *point});
}

// ---- Through a wall ----

// Races that can walk through walls leave through the one beside the gate when that is shorter.
bool add_wall_shortcut(Walk& walk, const Memory& memory, const Here& here, Room next,
                       const qv_sim::nav::Passage& passage, const Neighbour& border, Vec3 gate, Vec3 aim) {
    if (!walk.may_phase || !is_soft_border(here.site.arena, here.self().room, border)) return false;
    const Vec3 from = here.self().position;
    const auto side = qv_sim::arena::side_ends(here.site, here.self().room, passage.out);
    const Vec2 at = floor_coords(here, here.self().room, best_crossing(side, from, aim));
    const float along = qv_sim::map::across(passage.out) == 0 ? at.y : at.x;
    const auto wall = qv_sim::arena::crossing_near(here.site, here.self().room, passage.out, along);
    if (!wall) return false;
    const float saved =
        distance(from, gate) + distance(gate, aim) - distance(from, wall->near) - distance(wall->far, aim);
    const bool exposed = !walk.chases && enemy_distance(memory, here, wall->far) < here.profile.phase_threat;
    if (saved < here.profile.phase_gain || exposed) return false;
    walk.points.push_back({next, floor_coords(here, next, wall->far)});
    add_leg(walk, here, floor_coords(here, here.self().room, wall->near));
    return true;
}

// ---- Planning ----

Vec3 aim_after(const Ways& ways, const Here& here, Room next, const Spot& to) {
    if (next == to.room) return point_of(here, to);
    Room room = to.room;
    while (ways.rooms[room].before != next) room = ways.rooms[room].before;
    return ways.rooms[room].entry;
}

void add_next_room(Walk& walk, const Ways& ways, const Memory& memory, const Here& here, const Spot& to) {
    const Room from = here.self().room, next = first_room_to(ways, to.room);
    const auto passage = qv_sim::nav::passage_between(here.site, ways.graph, from, next);
    if (next == from || !passage) return;
    const auto borders = qv_cube::neighbours(ways.graph, from);
    const auto& border = *std::ranges::find(borders, next, &Neighbour::room);
    const Vec3 aim = aim_after(ways, here, next, to);
    const Vec3 gate = best_crossing(gate_of(here, from, border), here.self().position, aim);
    if (add_wall_shortcut(walk, memory, here, next, *passage, border, gate, aim)) return;
    walk.points.push_back({next, qv_sim::nav::point_past_border(here.site, next, passage->in, gate, past_gate)});
    add_leg(walk, here, floor_coords(here, from, gate));
}

void plan(Walk& walk, const Ways& ways, const Memory& memory, const Here& here, const Spot& to) {
    walk.points.clear();
    walk.barred = false;
    walk.version = ways.version;
    walk.planned_at = here.now();
    walk.planned_in = here.self().room;
    if (to.room == here.self().room)
        add_leg(walk, here, to.at);
    else
        add_next_room(walk, ways, memory, here, to);
}

bool needs_plan(const Walk& walk, const Ways& ways, const Here& here, const Spot& to) {
    if (!walk.to || walk.version != ways.version || walk.planned_in != here.self().room) return true;
    if (walk.to->room != to.room) return true;
    const bool moved = length(walk.to->at - to.at) > (walk.arrived ? 0.05f : 1.0f);
    if (here.now() - walk.planned_at < 12) return false;
    return moved || walk.barred || (walk.points.empty() && (!walk.arrived || is_harmful(here, own_spot(here))));
}

float over_floor(Vec3 way, Vec3 up) { return length(way - up * dot(way, up)); }

}  // namespace

bool is_outdated(const Ways& ways, const Here& here) {
    return ways.veils != here.site.veils || ways.usable != usable_rooms(here) || !(ways.cube == here.seen.cube);
}

void find_ways(Ways& ways, const Here& here) {
    if (is_outdated(ways, here)) {
        if (!(ways.cube == here.seen.cube) || ways.rooms.empty()) ways.graph = qv_cube::room_graph(here.seen.cube);
        ways.cube = here.seen.cube;
        ways.veils = here.site.veils;
        ways.usable = usable_rooms(here);
        ++ways.version;
    }
    ways.from = here.self().room;
    ways.rooms.assign(static_cast<std::size_t>(qv_cube::room_count(ways.cube.size)), {});
    ways.rooms[ways.from] = {.metres = 0, .entry = here.self().position, .before = ways.from};

    struct Open {
        float metres;
        Room room;
        auto operator<=>(const Open&) const = default;
    };
    thread_local std::vector<Open> open;
    open.assign(1, {0, ways.from});
    while (!open.empty()) {
        std::ranges::pop_heap(open, std::greater{});
        const auto [metres, room] = open.back();
        open.pop_back();
        const Reach reach = ways.rooms[room];
        if (metres > reach.metres) continue;
        for (const Neighbour& next : qv_cube::neighbours(ways.graph, room)) {
            if (qv_sim::arena::is_veiled(here.site, room, next)) continue;
            const Ends gate = gate_of(here, room, next);
            const Vec3 entry = qv_sim::geom::nearest_on_line(gate.from, gate.to, reach.entry);
            const bool dark = !ways.usable.has(next.room);
            const float way = metres + distance(reach.entry, entry) + (dark ? dark_room : 0);
            if (way >= ways.rooms[next.room].metres) continue;
            ways.rooms[next.room] = {way, entry, room, static_cast<std::uint8_t>(std::min(reach.steps + 1, 255)),
                                     reach.through_dark || dark};
            open.push_back({way, next.room});
            std::ranges::push_heap(open, std::greater{});
        }
    }
}

std::uint32_t steps_to(const Ways& ways, Room room) {
    const Reach& reach = ways.rooms[room];
    return std::isfinite(reach.metres) && !reach.through_dark ? reach.steps : out_of_reach;
}

float metres_to(const Ways& ways, const Here& here, const Spot& spot) {
    const Reach& reach = ways.rooms[spot.room];
    return reach.metres + distance(reach.entry, point_of(here, spot));
}

Room first_room_to(const Ways& ways, Room room) {
    if (!std::isfinite(ways.rooms[room].metres)) return ways.from;
    while (room != ways.from && ways.rooms[room].before != ways.from) room = ways.rooms[room].before;
    return room;
}

bool is_within(const Ways& ways, const Here& here, std::uint32_t steps, Room from, Room to) {
    qv_cube::RoomSet reached{}, edge{};
    reached.add(from);
    edge.add(from);
    for (; !edge.has(to); --steps) {
        if (steps == 0 || edge.empty()) return false;
        qv_cube::RoomSet next{};
        for (const Room room : edge)
            for (const Neighbour& neighbour : qv_cube::neighbours(ways.graph, room))
                if (!reached.has(neighbour.room) && ways.usable.has(neighbour.room) &&
                    !qv_sim::arena::is_veiled(here.site, room, neighbour))
                    next.add(neighbour.room);
        reached |= next;
        edge = next;
    }
    return true;
}

std::optional<Vec3> gate_between(const Ways& ways, const Here& here, Room from, Room to) {
    const auto passage = qv_sim::nav::passage_between(here.site, ways.graph, from, to);
    if (!passage) return std::nullopt;
    const Ends ends = qv_sim::arena::gate_ends(here.site, from, passage->out);
    return (ends.from + ends.to) / 2;
}

void note_progress(Walk& walk, const Here& here, bool pushes) {
    const bool restarts = !pushes || here.now() - walk.last_push > 6 || here.self().rooted ||
                          here.seen.phase == qv_sim::sim::MatchPhase::scramble;
    if (pushes) walk.last_push = here.now();
    if (restarts || distance(here.self().position, walk.stood_at) > 1) {
        walk.stood_at = here.self().position;
        walk.stood_since = here.now();
    }
    const Tick stood = here.now() - walk.stood_since;
    walk.jump = stood >= 90 && stood % 30 == 0;
    walk.stuck = stood >= 240;
    if (stood >= 60 && stood % 60 == 0) walk.to.reset();
}

std::optional<Vec3> follow(Walk& walk, const Ways& ways, const Memory& memory, const Here& here,
                           std::optional<Spot> to) {
    if (!to) {
        walk.to.reset();
        walk.arrived = false;
        return std::nullopt;
    }
    if (needs_plan(walk, ways, here, *to)) {
        walk.arrived = false;
        plan(walk, ways, memory, here, *to);
    }
    // A destination that moved a little only moves the end of the way.
    if (!walk.points.empty() && walk.points.front().room == to->room && to->room == here.self().room)
        walk.points.front() = nearest_free_spot(here, *to);
    walk.to = to;
    if (walk.barred) return std::nullopt;
    while (!walk.points.empty()) {
        const Vec3 up = here.self().up, point = point_of(here, walk.points.back());
        const Vec3 way = point - here.self().position;
        // Round an edge of the Cube, the distance over either floor alone may be too short.
        const Vec3 up_there = qv_sim::geom::up_at(here.site.arena.shape, point);
        const float off = std::max(over_floor(way, up), over_floor(way, up_there));
        const bool last = walk.points.size() == 1 && to->room == here.self().room;
        // A bot doesn't stop short of a place while the ground still hurts it.
        const float near = !last ? at_point : is_harmful(here, own_spot(here)) ? 0.1f : arrival_radius;
        if (off > near) return along_floor(way, up);
        walk.points.pop_back();
    }
    walk.arrived = to->room == here.self().room;
    return std::nullopt;
}

}  // namespace qv_ai::bot

#include <algorithm>
#include <array>
#include <cmath>

#include "qv_cube/graph.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/guardian.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/guardians.hpp"
#include "qv_sim/game/motion.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/movement/movement.hpp"
#include "qv_sim/nav/gate.hpp"
#include "qv_sim/nav/path.hpp"
#include "qv_sim/nav/route.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

// How guardians walk to their targets and back.
namespace qv_sim::game {
namespace {

constexpr float turn_a_tick = 8;      // degrees
constexpr float beyond_gate = 1;      // m into the next room
constexpr float near_enough = 0.8f;   // of the reach of its blow
constexpr float most_pushed = 0.05f;  // m a tick that a fighter is pushed

// --- The way ---

struct Goal {
    Room room = 0;
    Vec3 point;
};
std::optional<Goal> goal_of(const Sim& sim, const arena::Site& here, const Guardian& guardian) {
    if (guardian.state == GuardianState::hunts && guardian.target) {
        const auto& target = sim.fighters[*guardian.target];
        return Goal{target.room, target.motion.position};
    }
    if (guardian.state == GuardianState::returns) return Goal{arena::room_under(here, guardian.home), guardian.home};
    return std::nullopt;
}

Vec2 flat(Vec3 place) { return {place.x, place.y}; }

// To a point in its own room, around obstacles.
void add_leg(const Sim& sim, const arena::Site& here, Guardian& guardian, Vec2 to) {
    thread_local nav::Search search;
    const Vec2 from = flat(arena::room_coords(here, guardian.room, guardian.motion.position));
    if (!nav::find_path(*sim.arena->grids[guardian.room], {}, false, search, from, to)) return;
    for (const Vec2 point : search.points) guardian.route.push_back({guardian.room, point.x, point.y});
}

// Through the gate, and a step into the next room.
void add_gate(const Sim& sim, const arena::Site& here, const qv_cube::RoomGraph& graph, Guardian& guardian, Room next) {
    const auto passage = nav::passage_between(here, graph, guardian.room, next);
    if (!passage) return;
    const auto gate = arena::gate_ends(here, guardian.room, passage->out);
    const Vec3 middle_of_gate = (gate.from + gate.to) / 2;
    add_leg(sim, here, guardian, flat(arena::room_coords(here, guardian.room, middle_of_gate)));
    const Vec2 beyond = nav::point_past_border(here, next, passage->in, middle_of_gate, beyond_gate);
    guardian.route.push_back({next, beyond.x, beyond.y});
}

void plan_route(const Sim& sim, const arena::Site& here, Guardian& guardian, const Goal& goal) {
    guardian.route.clear();
    guardian.goal_room = goal.room;
    if (goal.room == guardian.room)
        return add_leg(sim, here, guardian, flat(arena::room_coords(here, goal.room, goal.point)));
    std::vector<Room> rooms;
    const auto graph = qv_cube::room_graph(sim.cube);
    nav::find_route(here, graph, sim.lit, {guardian.room, goal.room, goal.point}, rooms);
    if (rooms.size() >= 2) add_gate(sim, here, graph, guardian, rooms[rooms.size() - 2]);
}

Vec3 flattened(Vec3 way, Vec3 up) { return way - up * dot(way, up); }

// To the next point of its route; those that it has reached are dropped.
Vec3 way_along_route(const Sim& sim, const arena::Site& here, Guardian& guardian) {
    auto& route = guardian.route;
    while (!route.empty()) {
        const auto& next = route.front();
        const Vec3 way = flattened(arena::floor_point(here, next.room, {next.u, next.v}) - guardian.motion.position,
                                   guardian.motion.up);
        if (length(way) > sim.config->guardian.capsule_radius) return way;
        route.erase(route.begin());
    }
    return {};
}

// Steers round guardians that came out earlier, unless they go the same way.
Vec3 steer_around_others(const Sim& sim, const Guardian& guardian, Vec3 way) {
    const float near = 3 * sim.config->guardian.capsule_radius;
    for (const auto& other : sim.guardians->all) {
        if (&other == &guardian) break;
        const Vec3 there = flattened(other.motion.position - guardian.motion.position, guardian.motion.up);
        if (length(there) >= near || dot(there, way) <= 0 || dot(other.motion.velocity, way) > 0) continue;
        const Vec3 right = cross(there, guardian.motion.up);
        return dot(right, way) < 0 ? -right : right;
    }
    return way;
}

// Others may already wait at its home and keep it from getting there: each by one and a half times its width at most.
bool is_back(const Sim& sim, const Guardian& guardian) {
    const float radius = sim.config->guardian.capsule_radius;
    const auto waiting = std::ranges::count_if(sim.guardians->all, [&](const Guardian& other) {
        return other.state == GuardianState::waits && distance(other.home, guardian.home) < 2 * radius;
    });
    return guardian.route.empty() ||
           distance(guardian.motion.position, guardian.home) < 3 * radius * static_cast<float>(waiting);
}

// --- The step ---

bool stands(const Sim& sim, const arena::Site& here, const Guardian& guardian) {
    if (guardian.scripted || guardian.state == GuardianState::rises || guardian.state == GuardianState::waits)
        return true;
    if (guardian.swing_left > 0 || beam_aim(sim, guardian)) return true;
    if (!guardian.target) return false;
    const Vec3 target = middle(sim, sim.fighters[*guardian.target]);
    return distance(middle(sim, guardian), target) <= near_enough * sim.config->guardian.strike_reach &&
           arena::line_clear(here, arena::For::Sight, eyes(sim, guardian), target);
}

const GuardianOrder* order_for(const Sim& sim, const Guardian& guardian) {
    const auto& orders = sim.guardians->orders;
    const auto order = std::ranges::find(orders, guardian.number, &GuardianOrder::guardian);
    return order == orders.end() ? nullptr : &*order;
}

Vec3 wanted_facing(const Sim& sim, const Guardian& guardian, Vec3 way) {
    if (guardian.aim != Vec3{}) return guardian.aim;
    if (const auto* order = order_for(sim, guardian)) return order->towards - guardian.motion.position;
    if (guardian.target) return sim.fighters[*guardian.target].motion.position - guardian.motion.position;
    return way;
}

Vec3 turned_towards(const movement::Motion& motion, Vec3 wanted) {
    const auto way = geom::normalised(flattened(wanted, motion.up));
    const auto [forward, side] = geom::frame_basis(motion.up, motion.facing);
    if (!way) return forward;
    const auto [most_sin, most_cos] = geom::sin_cos_deg(turn_a_tick);
    if (dot(forward, *way) >= most_cos) return *way;
    return forward * most_cos + side * (dot(side, *way) < 0 ? -most_sin : most_sin);
}

void walk(Sim& sim, const arena::Site& here, Guardian& guardian) {
    auto& motion = guardian.motion;
    Vec3 way;
    if (!stands(sim, here, guardian)) {
        if (const auto goal = goal_of(sim, here, guardian)) {
            if (guardian.route.empty()) plan_route(sim, here, guardian, *goal);
            way = steer_around_others(sim, guardian, way_along_route(sim, here, guardian));
        }
        if (guardian.state == GuardianState::returns && is_back(sim, guardian)) guardian.state = GuardianState::waits;
    }

    const auto& config = sim.config->guardian;
    const auto& fighter = sim.config->fighter;
    const Vec3 facing = turned_towards(motion, wanted_facing(sim, guardian, way));
    const auto [forward, right] = geom::frame_basis(motion.up, facing);
    const Vec3 direction = geom::normalised(way).value_or(Vec3{});
    auto terms = terms_in(sim, guardian.room);
    terms.speed = fighter.run_speed * fighter.walk_speed_factor * config.walk_factor;
    terms.body = {config.capsule_radius, config.capsule_height};
    movement::step(here, terms, {.direction = {dot(direction, right), dot(direction, forward)}, .look = facing},
                   motion);

    const Room room = arena::room_under(here, motion.position);
    if (room == guardian.room) return;
    guardian.room = room;
    guardian.route.clear();
}

// Two that hunt the same fighter would otherwise merge into one figure. Only the later one gives way: the earlier one
// walks and fires as if it were alone, so that they never block each other for good.
void keep_apart(Sim& sim, const arena::Site& here) {
    const arena::Body body{sim.config->guardian.capsule_radius, sim.config->guardian.capsule_height};
    auto& all = sim.guardians->all;
    for (std::size_t later = 1; later < all.size(); ++later) {
        if (all[later].scripted) continue;
        const Vec3 before = all[later].motion.position;
        for (std::size_t i = 0; i < later; ++i) {
            const std::array<movement::CrowdBody, 2> pair{{{&all[i].motion, true}, {&all[later].motion}}};
            movement::separate_all(body, pair);
        }
        movement::keep_out_of_solids(here, body, all[later].motion, before);
    }
}

// Guardians never give way to fighters.
void push_out(Sim& sim, const arena::Site& here, const Guardian& guardian, Fighter& fighter) {
    const float reach = sim.config->guardian.capsule_radius + sim.config->fighter.capsule_radius;
    const Vec3 up = guardian.motion.up;
    const Vec3 between = middle(sim, fighter) - middle(sim, guardian);
    const float height = (sim.config->guardian.capsule_height + body_height(sim, fighter.crouched)) / 2;
    if (!(std::abs(dot(between, up)) < height)) return;
    const Vec3 across = flattened(between, up);
    const float gap = length(across);
    if (!(gap < reach)) return;
    const Vec3 away = gap > 1e-6f ? across / gap : geom::frame_basis(up, guardian.motion.facing).forward;
    const Vec3 before = fighter.motion.position;
    fighter.motion.position += away * std::min(reach - gap, most_pushed);
    movement::keep_out_of_solids(here, body(sim, fighter), fighter.motion, before);
    update_ground(sim, fighter);
    const float approach = dot(fighter.motion.velocity, away);
    if (approach < 0) fighter.motion.velocity -= away * approach;
}

}  // namespace

void walk_guardians(Sim& sim, TickContext&) {
    if (sim.guardians->all.empty()) return;
    const auto here = site(sim);
    keep_apart(sim, here);
    for (auto& guardian : sim.guardians->all) {
        walk(sim, here, guardian);
        for (auto& fighter : sim.fighters)
            if (fighter.in_play) push_out(sim, here, guardian, fighter);
    }
}

}  // namespace qv_sim::game

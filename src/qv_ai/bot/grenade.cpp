#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "qv_ai/bot/hands.hpp"
#include "qv_sim/config/arena.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/movement/flight.hpp"

// A throw is worked out before the pin is pulled: by simulating the real flight, one try per tick.
namespace qv_ai::bot {

namespace {

using qv_sim::config::Biome;
using qv_sim::sim::Command;
using qv_sim::sim::HandState;

constexpr float nearest_throw = 7.5f, farthest_throw = 19;
constexpr float too_near = 5;  // to take both hands off the weapon
constexpr float company = 4;
constexpr int tries_per_arc = 2;
constexpr Tick longest_flight = 240;
constexpr Tick time_to_aim = 24;

// ---- The flight ----

float gravity_at(const Here& here, Vec3 point) {
    const Room room = qv_sim::arena::room_under(here.site, point);
    const bool light = here.config.biomes.biome_features && biome_of(here, room) == Biome::Regolith;
    return here.config.arena.gravity * (light ? here.config.biomes.regolith.gravity_factor : 1);
}

// Simulates a flight: one point per tick, until the grenade lies still.
void simulate_flight(const Here& here, Vec3 from, Vec3 velocity, std::vector<Vec3>& path) {
    const auto& grenade = here.config.weapons.grenade;
    const auto& shape = here.site.arena.shape;
    const float gravity = gravity_at(here, from);
    qv_sim::movement::Flight flight{from, velocity};
    path.assign(1, from);
    while (path.size() <= longest_flight) {
        const auto delta = qv_sim::movement::flight_delta(shape, flight, gravity);
        const float way = length(delta.way);
        const auto wall = way > 0 ? qv_sim::arena::cast_ray(here.site, qv_sim::arena::For::Throw, flight.position,
                                                            delta.way / way, way)
                                  : std::nullopt;
        if (wall)
            qv_sim::movement::bounce(flight, delta, wall->distance, wall->normal, grenade.bounce, grenade.slide);
        else
            qv_sim::movement::fly(flight, delta);
        path.push_back(flight.position);
        if (wall && qv_sim::movement::comes_to_rest(shape, flight, wall->normal, grenade.rest_speed)) return;
    }
}

// The direction in which to throw so that it comes down at `to`, over flat ground; `steep` takes the high arc.
std::optional<Vec3> launch_direction(const Here& here, Vec3 from, Vec3 to, bool steep) {
    const Vec3 up = here.self().up, way = to - from;
    const float height = dot(way, up), speed = here.config.weapons.grenade.speed, gravity = gravity_at(here, from);
    const Vec3 flat = way - up * height;
    const float far = length(flat), square = speed * speed;
    const float root = square * square - gravity * (gravity * far * far + 2 * height * square);
    if (!(far > 0.1f) || !(root >= 0)) return {};
    const float rise = (square + (steep ? 1.0f : -1.0f) * std::sqrt(root)) / (gravity * far);
    return qv_sim::geom::normalised(flat / far + up * rise);
}

// ---- When ----

bool is_worth_it(const Mind& mind, const Here& here, const Track& target) {
    const auto& last = target.last();
    const float off = distance(last.position, here.self().position);
    if (off < nearest_throw || off > farthest_throw || target.fallen) return false;
    if (target.seen_now ? here.now() - mind.hands.trigger.last_shot < 30 && !target.shielded : false) return false;
    int near_target = 0;
    for (const auto& other : mind.memory.tracks) {
        if (!is_known(mind.memory, other, here.now()) || other.fallen || other.fighter == target.fighter) continue;
        if (distance(other.last().position, here.self().position) < nearest_throw) return false;
        near_target += distance(other.last().position, last.position) < company;
    }
    const Tick age = here.now() - last.tick;
    const auto& oldest = target.sightings[(target.latest + 1) % target.sightings.size()];
    const bool stood = target.seen_now && target.count == target.sightings.size() && here.now() - oldest.tick >= 90 &&
                       distance(oldest.position, last.position) < 0.5f;
    return (!target.seen_now && age >= 30 && age <= 150) || target.shielded || near_target > 0 || stood;
}

bool endangers_mates(const Here& here, Vec3 point) {
    const float radius = here.config.weapons.grenade.radius + 1;
    return distance(here.self().position, point) < radius ||
           std::ranges::any_of(here.seen.allies, [&](const qv_sim::sim::Ally& mate) {
               return mate.in_play && distance(mate.position, point) < radius;
           });
}

// One try: simulates a flight and corrects the aim by its miss. True if the throw is good enough.
bool solve(Throw& plan, const Here& here, Vec3& aim_at) {
    thread_local std::vector<Vec3> path;
    const auto direction = launch_direction(here, here.self().eye, aim_at, plan.steep);
    if (!direction) return false;
    simulate_flight(here, here.self().eye, *direction * here.config.weapons.grenade.speed, path);
    const auto off = [&](Vec3 point) { return distance(point, *plan.at); };
    const auto nearest = std::ranges::min_element(path, {}, off);
    const auto first = std::ranges::find_if(path, [&](Vec3 point) { return off(point) <= here.profile.grenade_near; });
    if (first == path.end()) {
        aim_at += *plan.at - *nearest;
        return false;
    }
    // It should explode shortly after it gets near the target, without flying on for long once its thrower is safe.
    const float radius = here.config.weapons.grenade.radius;
    const auto out = std::ranges::find_if(path, [&](Vec3 point) { return distance(point, path[0]) > radius; });
    const Tick near = static_cast<Tick>(first - path.begin());
    const Tick latest = static_cast<Tick>(out - path.begin()) + ticks(here.profile.grenade_spare);
    const Tick blast = std::max(near, std::min(near + ticks(here.profile.grenade_cook), latest));
    if (endangers_mates(here, path[std::min<std::size_t>(blast, path.size() - 1)])) return false;
    plan.blast = blast;
    plan.direction = direction;
    return true;
}

Vec3 with_error(Mind& mind, const Here& here, Vec3 direction) {
    const auto [sin, cos] = qv_sim::geom::sin_cos_deg(here.profile.grenade_error);
    const auto [one, other] = qv_sim::geom::frame_basis(direction, here.self().up);
    const float turn = mind.draws.hands.range(0, 360), size = mind.draws.hands.unit() * sin / cos;
    const auto round = qv_sim::geom::sin_cos_deg(turn);
    return qv_sim::geom::normalised(direction + (one * round.cos + other * round.sin) * size).value_or(direction);
}

void plan_throw(Mind& mind, const Here& here) {
    auto& plan = mind.hands.grenade;
    if (!plan.at) {
        const Track* target = track_of(mind.memory, mind.tactic.target);
        const bool fit = here.self().grenades > 0 && here.self().hand == HandState::weapon_up && target &&
                         mind.combat.meeting.grenade && mind.tactic.mode != Mode::rush;
        if (!fit || here.now() < plan.next_try || !is_worth_it(mind, here, *target)) return;
        plan = {.at = target->last().position, .next_try = here.now() + 60};
        plan.aim_at = *plan.at;
    }
    if (solve(plan, here, plan.aim_at)) {
        plan.direction = with_error(mind, here, *plan.direction);
        plan.began = here.now();
        mind.combat.meeting.grenade = false;
        return;
    }
    if (++plan.tries % tries_per_arc != 0) return;
    plan.aim_at = *plan.at;
    if (plan.steep) plan.at.reset();
    plan.steep = true;
}

// For a live grenade without a plan: the direction with the longest free flight that endangers no mate.
Vec3 anywhere_safe(const Here& here) {
    Vec3 best = here.self().facing;
    float farthest = 0;
    const auto [forward, side] = qv_sim::geom::frame_basis(here.self().up, here.self().facing);
    const auto rise = qv_sim::geom::sin_cos_deg(20);
    for (int i = 0; i < 12; ++i) {
        const auto turn = qv_sim::geom::sin_cos_deg(static_cast<float>(30 * i));
        const Vec3 way = (forward * turn.cos + side * turn.sin) * rise.cos + here.self().up * rise.sin;
        const auto wall = qv_sim::arena::cast_ray(here.site, qv_sim::arena::For::Throw, here.self().eye, way, 25);
        const float off = wall ? wall->distance : 25;
        if (off <= farthest || endangers_mates(here, here.self().eye + way * std::max(off, 8.0f))) continue;
        farthest = off;
        best = way;
    }
    return best;
}

// The bot has moved since it pulled the pin, so a throw that was good may now end at the next wall.
void aim_anew(Mind& mind, const Here& here) {
    auto& plan = mind.hands.grenade;
    plan.aim_at = *plan.at;
    bool solved = false;
    for (int i = 0; i < tries_per_arc && !solved; ++i) solved = solve(plan, here, plan.aim_at);
    plan.direction = solved ? with_error(mind, here, *plan.direction) : anywhere_safe(here);
    plan.at.reset();
}

}  // namespace

bool handle_grenade(Mind& mind, const Here& here, Command& command) {
    auto& plan = mind.hands.grenade;
    const auto hand = here.self().hand;
    const bool live = hand == HandState::swinging || hand == HandState::held;
    if (!plan.direction && !live) plan_throw(mind, here);
    if (!plan.direction && !live) return false;
    if (!plan.direction)
        plan = {.direction = anywhere_safe(here), .pulled = here.now(), .hold = 0, .began = here.now()};

    // The fuse burns for seconds in the hand. The eyes stay on the fight meanwhile, however high the throw goes.
    const bool throws = live && here.now() - plan.pulled + time_to_aim >= plan.hold;
    if (throws && plan.at) aim_anew(mind, here);
    command.look = turned_towards(here, throws ? *plan.direction : levelled(here, *plan.direction));
    if (live) {
        const bool aims = dot(command.look, *plan.direction) > 0.9995f;
        command.fire = here.now() - plan.pulled < plan.hold || !aims;
        return true;
    }
    const bool surprised = enemy_distance(mind.memory, here, here.self().position) < too_near;
    if (plan.pulled > 0 || here.now() - plan.began > 150 || surprised) {  // thrown, or no time for it
        plan = {.next_try = here.now() + 60};
        if (hand == HandState::ready || hand == HandState::lowering)
            command.weapon = static_cast<std::uint8_t>(static_cast<int>(here.self().in_hand) + 1);
        return true;
    }
    if (hand == HandState::weapon_up || hand == HandState::raising) command.grenade = true;
    if (hand != HandState::ready) return true;
    command.fire = true;
    plan.pulled = here.now();
    plan.hold = qv_base::ticks_between(plan.blast, here.config.weapons.grenade.fuse);
    return true;
}

}  // namespace qv_ai::bot

#include "qv_sim/movement/movement.hpp"

#include <algorithm>
#include <array>
#include <cmath>

#include "qv_base/invariant.hpp"
#include "qv_base/numbers.hpp"
#include "qv_sim/geom/trig.hpp"

namespace qv_sim::movement {
namespace {

using arena::Site;

constexpr float walkable = 0.64f;       // cosine of the steepest slope that a body can stand on
constexpr float top_speed = 50;         // m/s
constexpr float still = 1e-4f;          // m in a tick: a body without input that moves less stays put
constexpr float longest_stride = 0.2f;  // m: longer moves are split, or a body would tunnel through thin walls
constexpr int contact_rounds = 4;
constexpr float floor_tolerance = 0.02f;  // m over the floor that still count as on it
constexpr float slack = 0.01f;            // m that a body may overlap a solid after the last round

// Turns velocity and facing with the floor where it curves, so that they stay the same relative to it.
void align_to_up(Motion& motion, Vec3 up) {
    if (motion.up == up) return;
    motion.velocity = geom::rotation_between(motion.up, up, motion.velocity);
    motion.facing = geom::rotation_between(motion.up, up, motion.facing);
    motion.up = up;
}

void clip_velocity(Vec3& velocity, Vec3 away) {
    const float speed = dot(velocity, away);
    if (speed < 0) velocity -= away * speed;
}

// The velocity along the floor that the input asks for.
Vec3 wanted_velocity(const MoveTerms& terms, const MoveInput& input, const Motion& motion) {
    Vec2 direction = input.direction;
    const float size = length(direction);
    if (!std::isfinite(size)) return {};
    if (size > 1) direction = direction * (1 / size);
    const auto [forward, right] = geom::frame_basis(motion.up, motion.facing);
    const float speed = qv_base::min_number(terms.speed, top_speed);
    const float ahead = direction.y * speed * (direction.y < 0 ? terms.backward_factor : 1);
    const Vec3 wanted = forward * ahead + right * (direction.x * speed);
    return input.crouch ? wanted * terms.crouch_factor : wanted;
}

Vec3 accelerated(Vec3 velocity, Vec3 wanted, float most) {
    const Vec3 change = wanted - velocity;
    const float size = length(change);
    return size > most ? velocity + change * (most / size) : wanted;
}

// Lifts what sank into the floor back onto it.
bool stay_above_floor(const Site& site, Motion& motion) {
    const auto floor = geom::nearest_floor(site.arena.shape, motion.position);
    if (!(floor.height < 0)) return false;
    motion.position = floor.point;
    return true;
}

// Keeps a body on the floor when it walks against something that leans, which would lift it a little.
bool stay_on_floor(const Site& site, Motion& motion) {
    if (!motion.grounded_before) return false;
    const auto floor = geom::nearest_floor(site.arena.shape, motion.position);
    if (!(floor.height < floor_tolerance)) return false;
    motion.position = floor.point;
    motion.velocity -= floor.up * std::max(dot(motion.velocity, floor.up), 0.0f);
    return true;
}

std::optional<arena::Hit> touching(const Site& site, const arena::Body& body, Vec3 feet, Vec3 up) {
    return arena::nearest_obstacle(site, feet + up * body.radius, feet + up * (body.height - body.radius), body.radius);
}

float overlap(const Site& site, const arena::Body& body, Vec3 feet) {
    const auto contact = touching(site, body, feet, geom::up_at(site.arena.shape, feet));
    return contact ? body.radius - contact->distance : 0;
}

// Pushes the body out of what it runs into. False if it is wedged: pushed out of one thing, it ends up in another.
bool resolve_contacts(const Site& site, const arena::Body& body, Motion& motion, Vec3& way_left) {
    for (int round = 0; round < contact_rounds; ++round) {
        const Vec3 up = geom::up_at(site.arena.shape, motion.position);
        const auto contact = touching(site, body, motion.position, up);
        if (!contact) return true;
        motion.position += contact->normal * (body.radius - contact->distance);
        clip_velocity(motion.velocity, contact->normal);
        clip_velocity(way_left, contact->normal);
        if (dot(contact->normal, up) > walkable) motion.grounded = true;
        if (stay_above_floor(site, motion) || stay_on_floor(site, motion)) motion.grounded = true;
    }
    return false;
}

// Pushes the body out of what it ran into on its way from `before`. False if that would leave it wedged deeper than
// there: then it goes back.
bool settle(const Site& site, const arena::Body& body, Motion& motion, Vec3 before, Vec3& way_left) {
    if (resolve_contacts(site, body, motion, way_left)) return true;
    const float wedged = overlap(site, body, motion.position);
    if (wedged < slack || wedged <= overlap(site, body, before)) return true;
    motion.position = before;
    return false;
}

void travel(const Site& site, const arena::Body& body, Motion& motion, Vec3 way) {
    Vec3 way_left = way;
    for (float parts = std::clamp(std::ceil(length(way) / longest_stride), 1.0f, 8.0f); parts >= 1; --parts) {
        const Vec3 before = motion.position;
        const Vec3 stride = way_left / parts;
        motion.position += stride;
        way_left -= stride;
        if (stay_above_floor(site, motion)) motion.grounded = true;
        if (settle(site, body, motion, before, way_left)) continue;
        // A wedged body counts as standing on the ground, so that it can jump out.
        motion.velocity = {};
        motion.grounded = true;
        return;
    }
}

// While a layer turns, no body crosses its cut planes or stands on them.
void stay_beside_veils(const Site& site, float radius, Vec3 before, Motion& motion) {
    if (!site.veils) return;
    const std::size_t axis = site.veils.axis;
    for (const int k : {site.veils.low, site.veils.high}) {
        const float cut = geom::cut(site.arena.shape, k);
        const float side = before[axis] >= cut ? 1.0f : -1.0f;
        if (!((motion.position[axis] - cut) * side < radius)) continue;
        motion.position[axis] = cut + side * radius;
        if (motion.velocity[axis] * side < 0) motion.velocity[axis] = 0;
    }
}

}  // namespace

void step(const Site& site, const MoveTerms& terms, const MoveInput& input, Motion& motion) {
    const geom::Shape& shape = site.arena.shape;
    if (const auto look = geom::normalised(input.look)) motion.facing = *look;
    motion.grounded_before = motion.grounded && input.keep_ground;
    align_to_up(motion, geom::up_at(shape, motion.position));

    const bool on_ground = motion.grounded_before;
    const Vec3 up = motion.up;
    const float rise = dot(motion.velocity, up);
    const float grip = terms.acceleration * terms.dt * (on_ground ? 1 : terms.air_factor);
    const Vec3 along = accelerated(motion.velocity - up * rise, wanted_velocity(terms, input, motion), grip);
    const bool jumps = on_ground && input.jump && !input.crouch;
    const bool rests = on_ground && !jumps && along == Vec3{} && rise <= 0;
    const float pull = terms.gravity * (std::isfinite(terms.gravity_factor) ? std::max(terms.gravity_factor, 0.0f) : 1);
    const Vec3 gravity = up * -pull;

    Motion moved = motion;
    moved.velocity = along + up * (jumps ? terms.jump_speed : rise);
    const Vec3 way = (moved.velocity + gravity * (terms.dt / 2)) * terms.dt;
    moved.velocity += gravity * terms.dt;
    moved.grounded = false;
    travel(site, terms.body, moved, way);
    stay_beside_veils(site, terms.body.radius, motion.position, moved);

    align_to_up(moved, geom::up_at(shape, moved.position));
    if (moved.grounded) clip_velocity(moved.velocity, moved.up);
    motion.grounded = moved.grounded;
    if (rests && distance(moved.position, motion.position) < still) {
        motion.velocity = {};
        return;
    }

    const float speed = length(moved.velocity);
    motion.velocity = !std::isfinite(speed) ? Vec3{}
                      : speed > top_speed   ? moved.velocity * (top_speed / speed)
                                            : moved.velocity;
    if (!qv_base::is_finite(moved.position) || !qv_base::is_finite(moved.up)) return;
    motion.position = moved.position;
    motion.up = moved.up;
    motion.facing = geom::normalised(moved.facing).value_or(motion.facing);
}

namespace {

// How two overlapping bodies separate: the push for the second one, and half of their closing velocity.
struct Separation {
    Vec3 push;
    Vec3 brake;
};

Vec3 middle_of(arena::Body body, const Motion& motion) { return motion.position + motion.up * (body.height / 2); }

bool are_near(arena::Body body, Vec3 between) {
    const float reach = 2 * body.radius + body.height;
    return dot(between, between) < reach * reach;
}

std::optional<Separation> separation(arena::Body body, const Motion& a, const Motion& b) {
    const Vec3 between = middle_of(body, b) - middle_of(body, a);
    if (!are_near(body, between)) return std::nullopt;
    const Vec3 axis = geom::normalised(a.up + b.up).value_or(a.up);
    const float along = dot(between, axis);
    if (!(std::abs(along) < body.height)) return std::nullopt;
    const Vec3 radial = between - axis * along;
    const float gap = length(radial);
    if (!(gap < 2 * body.radius)) return std::nullopt;

    const Vec3 direction = gap > 1e-6f ? radial / gap : geom::frame_basis(axis, {}).forward;
    const float approach = std::min(dot(b.velocity - a.velocity, direction), 0.0f);
    return Separation{direction * std::min((2 * body.radius - gap) / 2, 0.05f), direction * (approach / 2)};
}

// Each body takes one part of the separation; a fixed one leaves its part to the other.
float parts_of(const CrowdBody& body, const CrowdBody& other) { return body.fixed ? 0 : other.fixed ? 2 : 1; }

// Limits the total push, so that a crowd can't push a body through a wall.
void limit_push(Motion& motion, Vec3 before) {
    const Vec3 way = motion.position - before;
    const float size = length(way);
    if (size > longest_stride) motion.position = before + way * (longest_stride / size);
}

}  // namespace

void keep_out_of_solids(const Site& site, const arena::Body& body, Motion& motion, Vec3 before) {
    if (motion.position == before) return;
    Motion pushed = motion;
    Vec3 way_left;
    settle(site, body, pushed, before, way_left);
    motion.position = pushed.position;
}

void separate_all(arena::Body body, std::span<const CrowdBody> bodies) {
    // Nearly all pairs are far apart. Comparing their cached middles rules them out.
    std::array<Vec3, 256> middles, before;
    qv_base::invariant(bodies.size() <= middles.size(), "fighters are numbered with a byte");
    const auto note = [&](std::size_t i) { middles[i] = middle_of(body, *bodies[i].motion); };
    for (std::size_t i = 0; i < bodies.size(); ++i) {
        note(i);
        before[i] = bodies[i].motion->position;
    }
    for (std::size_t i = 0; i < bodies.size(); ++i)
        for (std::size_t j = i + 1; j < bodies.size(); ++j) {
            if (!are_near(body, middles[j] - middles[i])) continue;
            Motion &first = *bodies[i].motion, &second = *bodies[j].motion;
            const auto way = separation(body, first, second);
            if (!way) continue;
            const float of_first = parts_of(bodies[i], bodies[j]), of_second = parts_of(bodies[j], bodies[i]);
            first.position -= way->push * of_first;
            second.position += way->push * of_second;
            first.velocity += way->brake * of_first;
            second.velocity -= way->brake * of_second;
            note(i);
            note(j);
        }
    for (std::size_t i = 0; i < bodies.size(); ++i) limit_push(*bodies[i].motion, before[i]);
}

void separate_one(arena::Body body, std::span<const CrowdBody> bodies, std::size_t one) {
    qv_base::invariant(one < bodies.size(), "the body that gives way is one of them");
    const Vec3 before = bodies[one].motion->position;
    for (std::size_t other = 0; other < bodies.size(); ++other) {
        if (other == one) continue;
        const auto way = separation(body, *bodies[std::min(one, other)].motion, *bodies[std::max(one, other)].motion);
        if (!way) continue;
        const float parts = parts_of(bodies[one], bodies[other]) * (one < other ? 1.0f : -1.0f);
        bodies[one].motion->position -= way->push * parts;
        bodies[one].motion->velocity += way->brake * parts;
    }
    limit_push(*bodies[one].motion, before);
}

}  // namespace qv_sim::movement

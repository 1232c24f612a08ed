#include <algorithm>
#include <cmath>

#include "qv_ai/bot/fight.hpp"
#include "qv_ai/bot/hands.hpp"
#include "qv_ai/bot/kill_time.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/guardian.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/geom/trig.hpp"

// A bot aims like a person: late, at a part of the body, a little beside it, and no faster than a wrist turns.
namespace qv_ai::bot {

namespace {

using qv_sim::config::FirearmConfig;
constexpr float longest_guess = 0.2f;  // seconds past a sighting
constexpr float degrees = 57.29578f;   // in a radian
constexpr float turned_away = 2;       // m/s of change that make a lead worthless

Vec2 disc_point(Stream& stream) {
    for (;;) {
        const float x = 2 * stream.unit() - 1, y = 2 * stream.unit() - 1;
        if (x * x + y * y <= 1) return {x, y};
    }
}

// The error of the aim, in units of its radius.
Vec2 error_now(Aim& aim, const Here& here, Stream& stream) {
    const Tick period = std::max<Tick>(ticks(here.profile.aim_drift), 1), age = here.now() - aim.drawn_at;
    if (age < period) {
        const float share = static_cast<float>(age) / static_cast<float>(period);
        return aim.to * share + aim.from * (1 - share);
    }
    aim.from = age < 2 * period ? aim.to : disc_point(stream);
    aim.to = disc_point(stream);
    aim.drawn_at = here.now();
    return aim.from;
}

void pick_body_part(Mind& mind, const Here& here) {
    auto& aim = mind.hands.aim;
    const auto& profile = here.profile;
    const Tick hold = std::max<Tick>(ticks(profile.aim_hold), 1);
    if (aim.part_for == mind.tactic.target && !aim.pressed && here.now() - aim.part_at < hold) return;
    const float part = mind.draws.hands.unit(), side = mind.draws.hands.unit();
    const float legs = profile.head_chance + profile.aim_legs, edge = legs + profile.aim_edge;
    aim.part = part < profile.head_chance ? BodyPart::head
               : part < legs              ? BodyPart::legs
               : part >= edge             ? BodyPart::torso
               : side < 0.5f              ? BodyPart::right_edge
                                          : BodyPart::left_edge;
    aim.part_for = mind.tactic.target;
    aim.part_at = here.now();
    aim.pressed = false;
}

// The newest sighting not after `tick`; none if the target was out of sight for more than a blink since then.
const Sighting* seen_at(const Track& track, float tick) {
    Tick newer = track.last().tick;
    for (std::size_t i = 0; i < track.count; ++i) {
        const auto& sighting = track.sightings[(track.latest + track.sightings.size() - i) % track.sightings.size()];
        if (newer - sighting.tick > blink) return nullptr;
        if (static_cast<float>(sighting.tick) <= tick) return &sighting;
        newer = sighting.tick;
    }
    return nullptr;
}

Vec3 floor_velocity(const Sighting& sighting) {
    return sighting.velocity - sighting.up * dot(sighting.velocity, sighting.up);
}

Vec3 on_body(const Mind& mind, const Here& here, const Sighting& sighting, Vec3 middle, float height) {
    const auto& aim = mind.hands.aim;
    const auto& profile = here.profile;
    const auto& fighter = here.config.fighter;
    if (!mind.tactic.target) return middle;
    if (mind.hands.trigger.head_only) return middle + sighting.up * (0.38f * height);
    switch (aim.part) {
        case BodyPart::torso: return middle;
        case BodyPart::legs: return middle - sighting.up * (height * 3 / 8);
        case BodyPart::head: {
            const float eyes = sighting.crouched ? fighter.crouch_eye_height : fighter.eye_height;
            const float chin = eyes - here.config.weapons.headshot.below_eyes, size = height - chin;
            const auto [sin, cos] = qv_sim::geom::sin_cos_deg(profile.aim_error);
            if (size < distance(here.self().eye, middle) * sin / cos) return middle;  // too small to aim at
            return middle + sighting.up * (chin + std::min(profile.aim_head_up, size) - height / 2);
        }
        default: break;
    }
    const float out =
        (profile.aim_edge_out + 1) * fighter.capsule_radius * (aim.part == BodyPart::left_edge ? -1.0f : 1.0f);
    const Vec3 side = qv_sim::geom::normalised(cross(sighting.up, middle - here.self().eye)).value_or(Vec3{});
    return middle + side * out + sighting.up * ((profile.aim_edge_height - 0.5f) * height);
}

Vec3 led_by_bullet(const Here& here, Vec3 point, Vec3 velocity) {
    const auto* gun = here.config.weapons.firearm(here.self().in_hand);
    if (!gun || !(gun->bullet_speed > 0)) return point;
    const Vec3 eye = here.self().eye, drift = velocity * (here.profile.bullet_lead / gun->bullet_speed);
    return point + drift * distance(point + drift * distance(point, eye), eye);
}

// Where the bot wants to hit, without its error; none until it has seen the target for as long as it takes to react.
std::optional<Vec3> point_on_target(Mind& mind, const Here& here, const Track& track) {
    const float reaction = here.profile.reaction * 60, then = static_cast<float>(here.now()) - reaction;
    const Sighting* sighting = seen_at(track, then);
    if (!sighting) return {};
    const float height = target_height(here, mind, track);
    const float guess = std::clamp((then - static_cast<float>(sighting->tick)) / 60, 0.0f, longest_guess);
    const Vec3 velocity = floor_velocity(*sighting);
    const Vec3 middle = sighting->position + sighting->velocity * guess + sighting->up * (height / 2) +
                        velocity * (reaction * here.profile.lead / 60);
    const Sighting* later = seen_at(track, then + reaction / 2);
    mind.hands.aim.stale = later && length(floor_velocity(*later) - velocity) > turned_away;
    return led_by_bullet(here, on_body(mind, here, *sighting, middle, height), velocity);
}

// ---- Without a target in sight ----

// Looks through the gates of the room, one after another.
Vec3 look_around(Mind& mind, const Here& here) {
    auto& aim = mind.hands.aim;
    const auto borders = qv_cube::neighbours(mind.ways.graph, here.self().room);
    if (here.now() >= aim.border_until) {
        aim.border = static_cast<std::uint8_t>((aim.border + 1 + mind.draws.hands.below(3)) % borders.size());
        aim.border_until = here.now() + 48 + mind.draws.hands.below(61);
    }
    const auto gate = gate_between(mind.ways, here, here.self().room, borders[aim.border].room);
    return gate ? direction_to(here, *gate) : Vec3{};
}

// Looks through the gate that leads to a room, at head height.
std::optional<Vec3> look_towards_room(const Mind& mind, const Here& here, Room room) {
    const auto gate = gate_between(mind.ways, here, here.self().room, first_room_to(mind.ways, room));
    const Vec3 up = here.self().up;
    return gate ? std::optional(*gate + up * here.config.fighter.eye_height - here.self().eye) : std::nullopt;
}

std::optional<Vec3> look_into_next_room(const Mind& mind, const Here& here) {
    if (!mind.goal.look_first || !mind.plans.look.into) return {};
    return look_towards_room(mind, here, *mind.plans.look.into);
}

// An enemy out of sight in another room will come through its gate, not through the floor.
std::optional<Vec3> look_for(const Mind& mind, const Here& here, const Track& track) {
    if (track.spot.room != here.self().room) return look_towards_room(mind, here, track.spot.room);
    const Vec3 head = track.last().position + track.last().up * here.config.fighter.eye_height;
    return distance(head, here.self().eye) > 1 ? std::optional(head - here.self().eye) : std::nullopt;
}

// Noise from behind a wall turns the eyes to the gate through which it comes.
Vec3 look_for_noise(const Mind& mind, const Here& here, Vec3 direction) {
    constexpr float wide_open = 10;
    const Vec3 way = levelled(here, direction);
    const auto ahead = qv_sim::geom::normalised(way);
    if (!ahead || !qv_sim::arena::cast_ray(here.site, qv_sim::arena::For::Sight, here.self().eye, *ahead, wide_open))
        return way;
    Vec3 best = way;
    float nearest = 0.3f;
    for (const auto& border : qv_cube::neighbours(mind.ways.graph, here.self().room)) {
        const auto gate = gate_between(mind.ways, here, here.self().room, border.room);
        const Vec3 towards = gate ? direction_to(here, *gate) : Vec3{};
        if (dot(towards, *ahead) <= nearest) continue;
        nearest = dot(towards, *ahead);
        best = towards;
    }
    return best;
}

// People don't stare at a wall right in front of them: the bot looks past the nearer end of it.
Vec3 past_wall(Mind& mind, const Here& here, Vec3 towards) {
    constexpr float too_near = 1.8f;
    constexpr float turns[] = {0, 30, -30, 60, -60, 90, -90};
    auto& aim = mind.hands.aim;
    const Vec3 up = here.self().up, ahead = along_floor(towards, up);
    if (ahead == Vec3{}) return towards;
    const auto turned = [&](float turn) {
        const auto [sin, cos] = qv_sim::geom::sin_cos_deg(turn);
        return ahead * cos + cross(up, ahead) * sin;
    };
    const auto is_free = [&](float turn) {
        return !qv_sim::arena::cast_ray(here.site, qv_sim::arena::For::Sight, here.self().eye, turned(turn), too_near);
    };
    if (here.now() >= aim.past_wall_until) {
        const auto* free = std::ranges::find_if(turns, is_free);
        aim.past_wall = free == std::end(turns) ? 0 : *free;
        aim.past_wall_until = here.now() + 20;
    }
    return aim.past_wall == 0 ? towards : turned(aim.past_wall);
}

// A hit out of nowhere is worth a look over the shoulder, even in a fight.
std::optional<Vec3> look_for_shooter(const Mind& mind, const Here& here) {
    constexpr Tick glance = 40;
    if (!mind.combat.hit_unseen) return {};
    const Tick late = ticks(here.profile.reaction / 2);
    const Cue* hit = find_cue(mind.memory, here.now(), [&](const Cue& cue) {
        return cue.hit && here.now() - cue.tick >= late && here.now() - cue.tick <= late + glance;
    });
    return hit ? std::optional(levelled(here, hit->direction)) : std::nullopt;
}

struct Gaze {
    Vec3 towards;
    float haste = 0.35f;  // the share of its turn rate
};

Gaze worth_watching(Mind& mind, const Here& here, std::optional<Vec3> way) {
    // A noise turns the head a moment later.
    const Tick late = ticks(here.profile.reaction / 2);
    const Cue* cue = find_cue(mind.memory, here.now(), [&](const Cue& it) {
        return here.now() - it.tick >= late && here.now() - it.tick <= late + 60;
    });
    if (cue && cue->hit) return {cue->direction, 0.9f};
    const Track* track = target_track(mind);
    const auto corner =
        track && !mind.tactic.seen && mind.tactic.mode != Mode::none ? look_for(mind, here, *track) : std::nullopt;
    // The noise of other fights doesn't distract from an enemy who is about to come back round the corner.
    constexpr Tick soon_back = 120;
    if (corner && here.now() - track->last().tick < soon_back) return {*corner, 0.6f};
    if (track && track->seen_now) return {here.self().facing};  // who just came into sight
    if (cue) return {look_for_noise(mind, here, cue->direction), 0.6f};
    if (corner) return {*corner, 0.6f};
    if (here.now() < mind.combat.looks_around_until) return {look_around(mind, here), 0.6f};
    if (way) return {*way, 0.5f};
    if (const auto next_room = look_into_next_room(mind, here)) return {*next_room};
    return {look_around(mind, here)};
}

}  // namespace

const Track* target_track(const Mind& mind) {
    if (mind.tactic.guardian) return mind.memory.guardian.count > 0 ? &mind.memory.guardian : nullptr;
    return track_of(mind.memory, mind.tactic.target);
}

float target_height(const Here& here, const Mind& mind, const Track& track) {
    if (mind.tactic.guardian) return here.config.guardian.capsule_height;
    const auto& fighter = here.config.fighter;
    return track.last().crouched || track.fallen ? fighter.crouch_height : fighter.capsule_height;
}

Vec3 levelled(const Here& here, Vec3 direction) {
    constexpr float steepest = 0.25f;
    const Vec3 up = here.self().up, way = along_floor(direction, up);
    return way == Vec3{} ? way : way + up * std::clamp(dot(direction, up), -steepest, steepest);
}

Vec3 turned_towards(const Here& here, Vec3 wanted, float haste) {
    const auto from = qv_sim::geom::normalised(here.self().facing);
    auto to = qv_sim::geom::normalised(wanted);
    if (!to) return here.self().facing;
    if (!from) return *to;
    // To look behind it, the bot turns on the spot, not by way of the sky or the floor.
    const Vec3 up = here.self().up, ahead = along_floor(*from, up);
    if (dot(ahead, *to) < 0) to = cross(up, ahead) * (dot(cross(up, ahead), *to) < 0 ? -1.0f : 1.0f);
    float step = std::min(here.profile.turn_rate / 60, 180.0f);
    // When it only looks around, it turns more slowly, and slows down further before it gets there.
    if (haste < 1) step = std::min(step * haste, length(*to - *from) * degrees / 4 + 0.3f);
    const auto [sin, cos] = qv_sim::geom::sin_cos_deg(step);
    const float along = dot(*from, *to);
    if (along >= cos) return *to;
    const Vec3 across =
        qv_sim::geom::normalised(*to - *from * along).value_or(qv_sim::geom::frame_basis(here.self().up, *from).side);
    return qv_sim::geom::normalised(*from * cos + across * sin).value_or(*from);
}

void aim(Mind& mind, const Here& here, std::optional<Vec3> way, qv_sim::sim::Command& command) {
    auto& aim = mind.hands.aim;
    aim.point.reset();
    if (const auto* guardian = charging_guardian(here)) {  // only a shield that faces it helps
        command.look = turned_towards(here, guardian->position + guardian->up - here.self().eye);
        return;
    }
    if (const auto shooter = look_for_shooter(mind, here)) {
        command.look = turned_towards(here, *shooter);
        return;
    }
    const Track* track = target_track(mind);
    if (track && mind.tactic.seen) {
        pick_body_part(mind, here);
        aim.point = point_on_target(mind, here, *track);
    }
    if (!aim.point) {
        const Gaze gaze = worth_watching(mind, here, way);
        const Vec3 towards = way ? gaze.towards : past_wall(mind, here, gaze.towards);
        command.look = turned_towards(here, levelled(here, towards), gaze.haste);
        return;
    }
    const Vec3 eye = here.self().eye, line = *aim.point - eye;
    aim.distance = length(line);
    float radius = here.profile.aim_error;
    if (here.self().dazed) radius *= std::max(here.config.biomes.mycelium.bot_aim_error_factor, 1.0f);
    const auto [sin, cos] = qv_sim::geom::sin_cos_deg(std::min(radius, 60.0f));
    const Vec2 error = error_now(aim, here, mind.draws.hands);
    const auto [one, other] = qv_sim::geom::frame_basis(line / std::max(aim.distance, 0.001f), here.self().up);
    *aim.point += (one * error.x + other * error.y) * (aim.distance * sin / cos);
    command.look = turned_towards(here, *aim.point - eye);
}

}  // namespace qv_ai::bot

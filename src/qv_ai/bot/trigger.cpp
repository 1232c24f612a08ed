#include <algorithm>
#include <cmath>

#include "qv_ai/bot/cover.hpp"
#include "qv_ai/bot/hands.hpp"
#include "qv_ai/bot/kill_time.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/geom/line.hpp"
#include "qv_sim/geom/trig.hpp"

// When a shot is worth it.
namespace qv_ai::bot {

namespace {

using qv_sim::config::FirearmConfig;
constexpr float radians = 0.017453293f;
constexpr float stands_still = 0.4f;  // m/s
constexpr float head_size = 0.15f;    // metres from the top of the head to its middle
constexpr Tick soon = 12;             // ticks before a shot at which the legs stop

float angular_radius(const Here& here, float distance) {
    return here.config.fighter.capsule_radius / std::max(distance, 0.1f);
}

// Half the cone of fire, radians.
float half_cone(const Here& here, const FirearmConfig& gun, float pace, float bloom_share) {
    const float bloom = gun.bloom ? gun.bloom->max * bloom_share : 0;
    return qv_sim::game::shot_cone(here.config, gun, {bloom, pace, true, here.self().crouched}) / 2 * radians;
}

float bloom_share(const Here& here, const FirearmConfig& gun) {
    if (!gun.bloom) return 0;
    const auto most = static_cast<float>(qv_sim::game::bloom_decay_per_tick * gun.bloom->recovery.count);
    return std::min(static_cast<float>(here.self().bloom) / std::max(most, 1.0f), 1.0f);
}

void watch_shots(Mind& mind, const Here& here) {
    auto& trigger = mind.hands.trigger;
    if (here.self().shots == trigger.shots) return;
    const auto* gun = here.config.weapons.firearm(here.self().in_hand);
    const bool same_burst = gun && gun->automatic && here.now() - trigger.last_shot <= gun->shot_interval + 2;
    trigger.burst = same_burst ? trigger.burst + 1 : 1;
    if (!same_burst) mind.hands.aim.pressed = true;
    trigger.shots = here.self().shots;
    trigger.last_shot = here.now();

    Track* target = track_of(mind.memory, mind.tactic.target);
    if (!target || !gun || !mind.tactic.seen) return;
    target->expected_hits += hit_rate(*gun, marksman(here.profile), mind.tactic.distance, 0);
}

bool is_blocked_by_mates(const Here& here, Vec3 point) {
    const Vec3 eye = here.self().eye;
    const auto& fighter = here.config.fighter;
    const auto stands_between = [&](Vec3 feet, Vec3 up) {
        const Vec3 middle = feet + up * (fighter.capsule_height / 2);
        const Vec3 near = qv_sim::geom::nearest_on_line(eye, point, middle);
        const float radius = std::min(fighter.capsule_radius + 0.2f, fighter.capsule_height / 2);
        const Vec3 off = middle - near;
        const float aside = length(off - up * dot(off, up));
        return distance(eye, near) > 0.5f && distance(near, point) > 0.5f && aside < radius &&
               std::abs(dot(off, up)) < fighter.capsule_height / 2;
    };
    return std::ranges::any_of(here.seen.allies, [&](const qv_sim::sim::Ally& ally) {
        return ally.in_play && stands_between(ally.position, qv_sim::geom::up_at(here.site.arena.shape, ally.position));
    });
}

// Checks whether the line of fire is clear, and whether only the target's head shows.
void find_line(Mind& mind, const Here& here, const Track& track) {
    auto& trigger = mind.hands.trigger;
    const Vec3 eye = here.self().eye, up = track.last().up, feet = track.last().position;
    const float height = target_height(here, mind, track);
    const auto sees = [&](Vec3 point) {
        return qv_sim::arena::line_clear(here.site, qv_sim::arena::For::Sight, eye, point);
    };
    const Vec3 middle = feet + up * (height / 2);
    trigger.head_only = !sees(middle) && sees(feet + up * (height - head_size));
    const Vec3 point = *mind.hands.aim.point;
    const Vec3 lower = point - up * line_margin(here, mind.hands.aim.distance);
    trigger.line_clear = sees(point) && (trigger.head_only || sees(lower)) && !is_blocked_by_mates(here, point);
}

bool has_line(Mind& mind, const Here& here, const Track& track) {
    auto& trigger = mind.hands.trigger;
    if (trigger.line_for == mind.tactic.target && here.now() - trigger.line_at <= 2) return trigger.line_clear;
    trigger.line_for = mind.tactic.target;
    trigger.line_at = here.now();
    find_line(mind, here, track);
    if (trigger.line_clear)
        mind.combat.blocked_since.reset();
    else if (!mind.combat.blocked_since)
        mind.combat.blocked_since = here.now();
    return trigger.line_clear;
}

// How far the view may be off the point of aim, as a tangent.
float tolerance(const Mind& mind, const Here& here) {
    const auto& profile = here.profile;
    const auto [sin, cos] = qv_sim::geom::sin_cos_deg(profile.fire_cone);
    const float cone = sin / cos;
    if (here.self().in_hand == Weapon::Railgun && profile.rail_cone > 0) return profile.rail_cone * cone;
    const bool drawn = mind.tactic.target && mind.hands.aim.part != BodyPart::torso;
    return drawn ? cone : std::max(cone, angular_radius(here, mind.hands.aim.distance));
}

bool is_on_target(const Mind& mind, const Here& here, Vec3 look) {
    const Vec3 way = qv_sim::geom::normalised(*mind.hands.aim.point - here.self().eye).value_or(Vec3{});
    const float along = dot(look, way);
    return along > 0 && length(look - way * along) <= along * tolerance(mind, here);
}

// At long range, or if walking spreads the gun's shots too much, every shot is fired standing.
bool has_to_stand(const Here& here, const FirearmConfig& gun, float distance) {
    if (distance >= here.profile.stop_distance) return true;
    const float walk = here.config.fighter.run_speed * here.config.fighter.walk_speed_factor;
    const float walking = half_cone(here, gun, walk, 0), standing = half_cone(here, gun, 0, 0);
    return walking > here.profile.spread_slack * angular_radius(here, distance) && walking > 1.15f * standing;
}

// Releases the trigger of an automatic gun while its cone is too wide.
bool rests_burst(Mind& mind, const Here& here, const FirearmConfig& gun) {
    auto& trigger = mind.hands.trigger;
    if (!gun.automatic) return false;
    const float share = bloom_share(here, gun);
    if (trigger.let_go) {
        if (static_cast<float>(here.self().bloom) > here.profile.burst_rest * static_cast<float>(*trigger.let_go))
            return true;
        trigger.let_go.reset();
    }
    const float pace = length(here.self().velocity);
    const float wide = here.profile.burst_slack * angular_radius(here, mind.hands.aim.distance);
    if (share == 0 || half_cone(here, gun, pace, share) <= wide) return false;
    trigger.let_go = here.self().bloom;
    return true;
}

bool waits_for_lead(const Mind& mind, const Here& here, const FirearmConfig& gun) {
    if (!mind.hands.aim.stale) return false;
    const auto& trigger = mind.hands.trigger;
    const bool in_burst = gun.automatic && here.now() - trigger.last_shot <= gun.shot_interval + 2;
    return !(in_burst && trigger.burst < here.profile.burst_through);
}

void fire_gun(Mind& mind, const Here& here, const FirearmConfig& gun, qv_sim::sim::Command& command) {
    auto& trigger = mind.hands.trigger;
    const float distance = mind.hands.aim.distance;
    const Tick cooling = here.self().cooling[static_cast<std::size_t>(here.self().in_hand)];
    if (loaded_of(here, here.self().in_hand) == 0 || cooling > soon) return;
    if (here.self().in_hand == Weapon::Shotgun && expected_damage(gun, distance) < here.profile.shotgun_min_damage)
        return;
    if (gun.beam_range && distance > *gun.beam_range) return;
    const Track* track = target_track(mind);
    if (!track || !has_line(mind, here, *track)) return;
    if (rests_burst(mind, here, gun) || waits_for_lead(mind, here, gun)) return;
    trigger.wants_to_stand = has_to_stand(here, gun, distance);
    if (cooling > 0 || !is_on_target(mind, here, command.look)) return;
    if (mind.tactic.crouch && !here.self().crouched) return;
    if (trigger.wants_to_stand && length(here.self().velocity) > stands_still) return;
    command.fire = true;
}

// The reach of a blow is measured between the middles of the bodies.
bool is_in_reach(const Mind& mind, const Here& here, const Track& track) {
    const float own = here.self().crouched ? here.config.fighter.crouch_height : here.config.fighter.capsule_height;
    const Vec3 middle = here.self().position + here.self().up * (own / 2);
    const Vec3 theirs = track.last().position + track.last().up * (target_height(here, mind, track) / 2);
    const auto [sin, cos] = qv_sim::geom::sin_cos_deg(here.config.weapons.sword.arc / 2);
    return distance(middle, theirs) <= here.config.weapons.sword.reach &&
           dot(along_floor(here.self().facing, here.self().up), along_floor(theirs - middle, here.self().up)) > cos;
}

// Strikes with the butt while the gun can't fire.
void strike(const Mind& mind, const Here& here, const Track& track, qv_sim::sim::Command& command) {
    const auto& strikes = here.config.weapons.strike;
    const bool two_handed = qv_sim::game::is_two_handed(here.self().in_hand);
    const Tick time = two_handed ? strikes.two_handed.interval : strikes.one_handed.interval;
    const Tick cooling = here.self().cooling[static_cast<std::size_t>(here.self().in_hand)];
    command.strike = (cooling >= time || loaded_of(here, here.self().in_hand) == 0) && is_in_reach(mind, here, track);
}

}  // namespace

void pull_trigger(Mind& mind, const Here& here, qv_sim::sim::Command& command) {
    watch_shots(mind, here);
    mind.hands.trigger.wants_to_stand = false;
    const Track* track = target_track(mind);
    if (!track || !mind.tactic.seen || !mind.hands.aim.point) {
        mind.combat.blocked_since.reset();
        return;
    }
    if (mind.tactic.hold_fire || !here.self().may_attack) return;
    const auto* gun = here.config.weapons.firearm(here.self().in_hand);
    if (!gun) {
        command.fire = is_in_reach(mind, here, *track);
        return;
    }
    fire_gun(mind, here, *gun, command);
    if (!command.fire) strike(mind, here, *track, command);
}

}  // namespace qv_ai::bot

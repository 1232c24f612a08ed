#include "qv_sim/game/beams.hpp"

#include <algorithm>
#include <vector>

#include "qv_sim/config/config.hpp"
#include "qv_sim/game/damage.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/game/guardians.hpp"
#include "qv_sim/game/helpers.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/radiation.hpp"
#include "qv_sim/game/shots.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/game/trace.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {

namespace {

struct Pierced {
    Struck body;
    float distance = 0;  // from the start of its leg
};

struct Ray {
    const Fighter& shooter;
    std::uint32_t shot = 0;
    Vec3 from, direction;
    float flown = 0;  // before this leg
    bool bounced = false;
    std::vector<Pierced> pierced = {};  // each body is hit once, even if the beam bounces

    Vec3 at(float distance) const { return from + direction * distance; }
    Cause cause() const { return by_weapon(shooter.number, shooter.in_hand); }
};

std::int32_t damage_at(const Sim& sim, const Ray& ray, float distance, bool head) {
    return shot_damage(sim, {.weapon = ray.shooter.in_hand,
                             .flown = ray.flown + distance,
                             .power = factors_of(sim, ray.shooter.number).shot_power,
                             .hot = is_hot(sim, ray.shooter),
                             .head = head,
                             .bounced = ray.bounced});
}

// What ends this leg.
TraceHit end_of(const Sim& sim, const Ray& ray, float reach) {
    TraceHit end = trace_walls(sim, arena::For::Shot, ray.from, ray.direction, reach, ray.shooter.number);
    const auto shield = first_shield(sim, ray.from, ray.at(end.distance), ray.shooter.number);
    if (shield && shield->distance < end.distance)
        end = {{StruckKind::photon_shield, shield->holder.value}, shield->distance};
    for (const auto& guardian : sim.guardians->all) {
        const auto distance = cast_at_shield(sim, guardian, ray.from, ray.direction, end.distance);
        if (distance && *distance < end.distance)
            end = {{StruckKind::guardian_shield, guardian.number.value}, *distance};
    }
    return end;
}

// Bodies up to the end of the leg, the nearest first.
std::vector<Pierced> bodies_before(const Sim& sim, const Ray& ray, float end) {
    std::vector<Pierced> bodies;
    const auto add = [&](StruckKind kind, std::uint16_t number, const Target& target) {
        const Struck body{kind, number};
        if (std::ranges::find(ray.pierced, body, &Pierced::body) != ray.pierced.end()) return;
        if (const auto distance = cast_at(target, ray.from, ray.direction, end)) bodies.push_back({body, *distance});
    };
    for (const auto& guardian : sim.guardians->all)
        add(StruckKind::guardian, guardian.number.value, target_of(sim, guardian));
    for (const auto& helper : sim.laid->helpers) add(StruckKind::helper, helper.number.value, target_of(sim, helper));
    for (const auto& fighter : sim.fighters)
        if (fighter.in_play && fighter.number != ray.shooter.number &&
            !are_allies(sim, fighter.number, ray.shooter.number))
            add(StruckKind::fighter, fighter.number.value, target_of(sim, fighter));
    std::ranges::stable_sort(bodies, {}, &Pierced::distance);
    return bodies;
}

void hit_fighter(Sim& sim, const Ray& ray, FighterId target, float distance) {
    const Vec3 point = ray.at(distance);
    if (has_effect(sim, target, EffectKind::reflects)) {
        sim.damage.push_back({.target = ray.shooter.number,
                              .amount = damage_at(sim, ray, distance, false),
                              .from = point,
                              .cause = by_weapon(target, ray.shooter.in_hand)});
        return;
    }
    const bool head = is_headshot(sim, target, point);
    queue_hit(sim, {.target = target,
                    .amount = damage_at(sim, ray, distance, head),
                    .from = ray.from,
                    .cause = ray.cause(),
                    .head = head,
                    .shot = ray.shot});
    irradiate_by_shot(sim, ray.shot, ray.shooter.number, target);
}

void pierce(Sim& sim, const Ray& ray, const Pierced& met) {
    const auto& [body, distance] = met;
    if (body.kind == StruckKind::fighter) return hit_fighter(sim, ray, FighterId(body.number), distance);
    const auto damage = damage_at(sim, ray, distance, false);
    if (body.kind == StruckKind::guardian)
        return hit_guardian(sim, *find_guardian(sim, GuardianId(body.number)), ray.cause(), damage);
    hit_helper(sim, *std::ranges::find(sim.laid->helpers, HelperId(body.number), &Helper::number), ray.cause(), damage,
               ray.at(distance));
}

void stop(Sim& sim, const Ray& ray, const TraceHit& end) {
    const auto number = end.struck.number;
    const Vec3 point = ray.at(end.distance);
    const auto damage = damage_at(sim, ray, end.distance, false);
    if (end.struck.kind == StruckKind::guardian_shield)
        return hit_guardian_shield(sim, *find_guardian(sim, GuardianId(number)), ray.cause(), damage, point, ray.shot,
                                   false);
    if (end.struck.kind != StruckKind::photon_shield) return;
    const auto holder = FighterId(number);
    if (are_allies(sim, holder, ray.shooter.number)) return;
    sim.events.push_back(ShieldStopped{holder, ray.shooter.number, point});
    const Struck body{StruckKind::fighter, holder.value};
    if (std::ranges::find(ray.pierced, body, &Pierced::body) != ray.pierced.end()) return;  // it came from behind
    queue_hit(sim, {.target = holder,
                    .amount = damage,
                    .from = ray.from,
                    .cause = ray.cause(),
                    .on_shield = true,
                    .shot = ray.shot});
}

void report_beam(Sim& sim, const Ray& ray, Vec3 eye, const TraceHit& end) {
    const Vec3 to = ray.at(end.distance);
    FighterSet struck;
    for (const auto& [body, distance] : ray.pierced)
        if (body.kind == StruckKind::fighter) struck.add(FighterId(body.number));
    sim.events.push_back(
        Beam{ray.shooter.number, eye, ray.bounced ? 1u : 0u, ray.bounced ? ray.from : Vec3{}, to, end.struck, struck});
    sim.beams.push_back({ray.shooter.number, eye, to, ray.bounced ? std::optional{ray.from} : std::nullopt});
}

}  // namespace

void fire_beam(Sim& sim, const Fighter& shooter, std::uint32_t shot, Vec3 from, Vec3 direction) {
    const float range = firearm(sim, shooter.in_hand).beam_range.value_or(0);
    Ray ray{.shooter = shooter, .shot = shot, .from = from, .direction = direction};
    while (true) {
        const auto end = end_of(sim, ray, std::max(0.0f, range - ray.flown));
        for (const auto& body : bodies_before(sim, ray, end.distance)) {
            ray.pierced.push_back(body);
            pierce(sim, ray, body);
        }
        if (ray.bounced || !end.wall || !bounces_off(sim, *end.wall, ray.direction)) {
            stop(sim, ray, end);
            return report_beam(sim, ray, from, end);
        }
        ray.from = ray.at(end.distance) + end.wall->normal * off_crystal;
        ray.direction = reflect_direction(*end.wall, ray.direction);
        ray.flown += end.distance;
        ray.bounced = true;
    }
}

}  // namespace qv_sim::game

#include "qv_sim/game/trace.hpp"

#include <algorithm>

#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/guardian.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/geom/body.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::game {

namespace {

Struck struck(const arena::Hit& hit) {
    switch (hit.obstacle) {
        case arena::Obstacle::Floor: return {StruckKind::floor};
        case arena::Obstacle::Veil: return {StruckKind::cut_plane};
        case arena::Obstacle::SeamWall: return {StruckKind::seam_wall};
        case arena::Obstacle::Fence: return {StruckKind::fence};
        case arena::Obstacle::Prop: return {StruckKind::piece, hit.piece};
    }
    return {};
}

// Whether a ray passes within `reach` of a point. This cheap test rules out most bodies.
bool comes_near(Vec3 point, float reach, Vec3 from, Vec3 direction, float length) {
    const Vec3 to = point - from;
    const Vec3 off = to - direction * std::clamp(dot(to, direction), 0.0f, length);
    return dot(off, off) <= reach * reach;
}

geom::Panel shield_panel(const Sim& sim, const Fighter& holder) {
    const auto& shield = sim.config->fighter.shield;
    const Vec3 up = holder.motion.up;
    const auto [forward, side] = geom::frame_basis(up, holder.motion.facing);
    const Vec3 center = holder.motion.position + forward * shield.distance + up * (shield.height / 2);
    return {center, side, up, shield.width / 2, shield.height / 2};
}

bool can_be_hit(const Fighter& fighter, const TraceRules& rules) {
    return fighter.in_play && !fighter.unseen && fighter.number != rules.shooter && fighter.number != rules.spared;
}

void trace_fighters(const Sim& sim, Vec3 from, Vec3 direction, const TraceRules& rules, TraceHit& best) {
    // A bullet flies a few metres in a tick; most fighters are too far away for a closer look.
    const float tallest = sim.config->fighter.capsule_height;
    const bool statues = !sim.laid->statues.empty();
    for (const auto& fighter : sim.fighters) {
        const Vec3 off = fighter.motion.position - from;
        const float reach = best.distance + tallest;
        if (!statues && dot(off, off) > reach * reach) continue;
        if (!can_be_hit(fighter, rules)) continue;
        if (rules.spare_allies && are_allies(sim, rules.shooter, fighter.number)) continue;
        const auto distance = cast_at(target_of(sim, fighter), from, direction, best.distance);
        if (distance && *distance < best.distance) best = {{StruckKind::fighter, fighter.number.value}, *distance};
    }
}

void trace_guardians(const Sim& sim, Vec3 from, Vec3 direction, bool with_shields, TraceHit& best) {
    for (const auto& guardian : sim.guardians->all) {
        if (with_shields) {
            const auto shield = cast_at_shield(sim, guardian, from, direction, best.distance);
            if (shield && *shield < best.distance)
                best = {{StruckKind::guardian_shield, guardian.number.value}, *shield};
        }
        const auto distance = cast_at(target_of(sim, guardian), from, direction, best.distance);
        if (distance && *distance < best.distance) best = {{StruckKind::guardian, guardian.number.value}, *distance};
    }
}

// Shots fly through the helpers of their own shooter, who stand around it.
void trace_helpers(const Sim& sim, Vec3 from, Vec3 direction, FighterId shooter, TraceHit& best) {
    for (const auto& helper : sim.laid->helpers) {
        if (helper.owner == shooter) continue;
        const auto distance = cast_at(target_of(sim, helper), from, direction, best.distance);
        if (distance && *distance < best.distance) best = {{StruckKind::helper, helper.number.value}, *distance};
    }
}

Target target_at(const Sim& sim, Vec3 feet, Vec3 up, bool crouched) {
    return {feet, up, sim.config->fighter.capsule_radius, body_height(sim, crouched), crouched};
}

}  // namespace

Target target_of(const Sim& sim, const Fighter& fighter) {
    if (!sim.laid->statues.empty())
        if (const auto* statue = statue_of(sim, fighter.number)) {
            const auto here = site(sim);
            const Vec3 floor = arena::floor_point(here, statue->room, {statue->place.x, statue->place.y});
            const Vec3 up = geom::up_at(here.arena.shape, floor);
            return target_at(sim, floor + up * statue->place.z, up, statue->crouched);
        }
    return target_at(sim, fighter.motion.position, fighter.motion.up, fighter.crouched || fighter.fall);
}

Target target_of(const Sim& sim, const Guardian& guardian) {
    const auto& config = sim.config->guardian;
    return {guardian.motion.position, guardian.motion.up, config.capsule_radius, config.capsule_height};
}

Target target_of(const Sim& sim, const Helper& helper) {
    return target_at(sim, helper.motion.position, helper.motion.up, false);
}

std::optional<float> cast_at(const Target& target, Vec3 from, Vec3 direction, float length) {
    if (!comes_near(target.middle(), std::max(target.height / 2, target.radius), from, direction, length)) return {};
    const auto distance = geom::cast_at_capsule(from, direction, target.low(), target.high(), target.radius);
    return distance && *distance <= length ? distance : std::nullopt;
}

std::optional<float> cast_at_shield(const Sim& sim, const Guardian& guardian, Vec3 from, Vec3 direction, float length) {
    if (guardian.shield.phase != ShieldPhase::open) return {};
    const auto body = target_of(sim, guardian);
    const auto distance = geom::cast_at_tube(from, direction, body.feet, body.feet + body.up * body.height,
                                             sim.config->guardian.tube_radius);
    return distance && *distance > 0 && *distance <= length ? distance : std::nullopt;
}

TraceHit trace_walls(const Sim& sim, arena::For purpose, Vec3 from, Vec3 direction, float length, FighterId attacker) {
    TraceHit best{.distance = length};
    if (const auto wall = arena::cast_ray(site(sim), purpose, from, direction, length))
        best = {struck(*wall), wall->distance, wall};
    if (!sim.biomes->quantum_field.barriers.empty())
        if (const auto pane = first_pane(sim, from, from + direction * best.distance, attacker))
            best = {{StruckKind::fence, pane->barrier}, pane->distance};
    return best;
}

bool can_hit(const Sim& sim, FighterId shooter, Vec3 from, FighterId target) {
    const Vec3 way = target_of(sim, sim.fighters[target]).middle() - from;
    const auto direction = geom::normalised(way);
    return !direction || trace_walls(sim, arena::For::Shot, from, *direction, length(way), shooter).struck.kind ==
                             StruckKind::nothing;
}

TraceHit trace(const Sim& sim, arena::For purpose, Vec3 from, Vec3 direction, float length, const TraceRules& rules) {
    TraceHit best = trace_walls(sim, purpose, from, direction, length, rules.shooter);
    if (const auto shield = first_shield(sim, from, from + direction * best.distance, rules.shooter))
        if (shield->distance < best.distance)
            best = {{StruckKind::photon_shield, shield->holder.value}, shield->distance};
    trace_fighters(sim, from, direction, rules, best);
    trace_guardians(sim, from, direction, rules.guardian_shields, best);
    trace_helpers(sim, from, direction, rules.shooter, best);
    return best;
}

Vec3 shield_facing(const Fighter& holder) { return geom::frame_basis(holder.motion.up, holder.motion.facing).forward; }

std::optional<ShieldHit> first_shield(const Sim& sim, Vec3 from, Vec3 to, FighterId excluded) {
    const float length = distance(from, to);
    if (!(length > 0)) return {};
    const Vec3 direction = (to - from) / length;
    std::optional<ShieldHit> first;
    for (const auto& fighter : sim.fighters) {
        if (fighter.shield.phase != ShieldPhase::open || fighter.number == excluded || !fighter.is_standing()) continue;
        const auto distance = geom::cast_at_panel(from, direction, shield_panel(sim, fighter));
        if (distance && *distance <= length && (!first || *distance < first->distance))
            first = {fighter.number, *distance};
    }
    return first;
}

}  // namespace qv_sim::game

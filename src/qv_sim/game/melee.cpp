#include "qv_sim/game/melee.hpp"

#include <optional>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/damage.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/game/guardians.hpp"
#include "qv_sim/game/helpers.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/shots.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/game/trace.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_sim::game {

namespace {

struct Stroke {
    const Fighter& striker;
    Cause cause;
    std::int32_t damage = 0;
    const config::StrikeConfig* strike = nullptr;  // null for the sword, which does no more from behind

    Vec3 eyes = {}, middle = {}, forward = {};
};

Stroke aimed(const Sim& sim, Stroke stroke) {
    const auto& striker = stroke.striker;
    stroke.eyes = eyes(sim, striker);
    stroke.middle = middle(sim, striker);
    stroke.forward = geom::frame_basis(striker.motion.up, striker.motion.facing).forward;
    return stroke;
}

bool in_arc(const Sim& sim, const Stroke& stroke, Vec3 target) {
    const auto& sword = sim.config->weapons.sword;
    const Vec3 off = target - stroke.middle;
    if (!(length(off) <= sword.reach)) return false;
    const Vec3 up = stroke.striker.motion.up;
    const Vec3 flat = off - up * dot(off, up);
    const float size = length(flat);
    return size < 1e-4f || dot(flat, stroke.forward) >= size * geom::sin_cos_deg(sword.arc / 2).cos;
}

// Whether the blow reaches a target, or at least the target's own photon shield. reach() reports blows on shields.
struct Reach {
    bool hits = false;
    bool on_own_shield = false;
};
Reach reach(Sim& sim, const Stroke& stroke, Vec3 target, std::optional<FighterId> fighter) {
    if (!in_arc(sim, stroke, target)) return {};
    const Vec3 way = target - stroke.eyes;
    const float distance = length(way);
    if (!(distance > 0)) return {.hits = true};
    const FighterId striker = stroke.striker.number;
    const Vec3 direction = way / distance;
    if (trace_walls(sim, arena::For::Blow, stroke.eyes, direction, distance, striker).struck.kind !=
        StruckKind::nothing)
        return {};
    const auto shield = first_shield(sim, stroke.eyes, target, striker);
    if (!shield) return {.hits = true};
    if (are_allies(sim, shield->holder, striker)) return {};
    sim.events.push_back(ShieldStopped{shield->holder, striker, stroke.eyes + direction * shield->distance});
    const bool own = fighter == shield->holder;
    return {.hits = own, .on_own_shield = own};
}

// A blow in the back hurts more and brings a standing fighter to its knees. A statue has no back.
std::int32_t damage_from_behind(Sim& sim, const Stroke& stroke, const Fighter& target) {
    if (!stroke.strike || statue_of(sim, target.number)) return stroke.damage;
    if (!is_behind(target, stroke.striker.motion.position, sim.config->weapons.strike.back_cone)) return stroke.damage;
    const Tick knees = stroke.strike->back_knees;
    if (knees > 0 && !target.fall && !is_on_knees(sim, target.number))
        apply_effect(sim, stroke.striker.number, target.number, EffectKind::on_knees, 0, qv_base::add_ticks(knees, 1));
    return scaled(stroke.damage, stroke.strike->back_factor);
}

void hit_fighters(Sim& sim, const Stroke& stroke) {
    for (const auto& target : sim.fighters) {
        const FighterId striker = stroke.striker.number;
        if (!target.in_play || target.number == striker || are_allies(sim, target.number, striker)) continue;
        const auto [hits, on_shield] = reach(sim, stroke, target_of(sim, target).middle(), target.number);
        if (!hits) continue;
        const auto amount = on_shield ? stroke.damage : damage_from_behind(sim, stroke, target);
        sim.damage.push_back({.target = target.number,
                              .amount = amount,
                              .from = stroke.eyes,
                              .cause = stroke.cause,
                              .on_shield = on_shield});
    }
}

void hit_guardians(Sim& sim, const Stroke& stroke) {
    for (const auto& guardian : sim.guardians->all) {
        const Vec3 middle = target_of(sim, guardian).middle();
        if (!reach(sim, stroke, middle, std::nullopt).hits) continue;
        const Vec3 way = middle - stroke.eyes;
        const Vec3 direction = geom::normalised(way).value_or(stroke.forward);
        if (const auto shield = cast_at_shield(sim, guardian, stroke.eyes, direction, length(way)))
            hit_guardian_shield(sim, guardian, stroke.cause, stroke.damage, stroke.eyes + direction * *shield, 0,
                                false);
        else
            hit_guardian(sim, guardian, stroke.cause, stroke.damage);
    }
}

void hit_helpers(Sim& sim, const Stroke& stroke) {
    for (auto& helper : sim.laid->helpers) {
        const Vec3 middle = target_of(sim, helper).middle();
        if (reach(sim, stroke, middle, std::nullopt).hits) hit_helper(sim, helper, stroke.cause, stroke.damage, middle);
    }
}

void land(Sim& sim, const Stroke& stroke) {
    hit_fighters(sim, stroke);
    hit_guardians(sim, stroke);
    hit_helpers(sim, stroke);
}

std::int32_t blow_damage(const Sim& sim, const Fighter& striker, std::uint32_t hp) {
    const auto damage = hundredths(hp);
    return is_hot(sim, striker) ? scaled(damage, sim.config->biomes.forge.heat_factor) : damage;
}

}  // namespace

void swing_sword(Sim& sim, const Fighter& striker) {
    land(sim, aimed(sim, {.striker = striker,
                          .cause = by_weapon(striker.number, config::Weapon::Sword),
                          .damage = blow_damage(sim, striker, sim.config->weapons.sword.damage)}));
}

void strike_with_firearm(Sim& sim, const Fighter& striker) {
    const auto& strike = strike_config(sim, striker.in_hand);
    land(sim, aimed(sim, {.striker = striker,
                          .cause = by_strike(striker.number, striker.in_hand),
                          .damage = blow_damage(sim, striker, strike.damage),
                          .strike = &strike}));
}

bool is_behind(const Fighter& fighter, Vec3 attacker, float cone) {
    const auto& motion = fighter.motion;
    const Vec3 off = attacker - motion.position;
    const Vec3 flat = off - motion.up * dot(off, motion.up);
    const float size = length(flat);
    const Vec3 forward = geom::frame_basis(motion.up, motion.facing).forward;
    return size >= 1e-4f && -dot(flat, forward) >= size * geom::sin_cos_deg(cone).cos;
}

}  // namespace qv_sim::game

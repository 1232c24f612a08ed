#include "qv_sim/game/bullets.hpp"

#include <algorithm>

#include "qv_base/numbers.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/guardians.hpp"
#include "qv_sim/game/helpers.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/radiation.hpp"
#include "qv_sim/game/rewind.hpp"
#include "qv_sim/game/shots.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/game/trace.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/tick.hpp"

namespace qv_sim::game {

namespace {

constexpr float range = 200;
constexpr float near_enough = 0.001f;  // metres, to where a bullet turns

struct Impact {
    TraceHit met;
    Vec3 point;
    float flown = 0;
};

Cause cause_of(const Bullet& bullet) {
    return bullet.fixed_damage ? by_ultimate(bullet.shooter) : by_weapon(bullet.shooter, bullet.weapon);
}

std::int32_t damage_of(const Sim& sim, const Bullet& bullet, float flown, bool head) {
    if (bullet.fixed_damage) return *bullet.fixed_damage;
    return shot_damage(sim, {.weapon = bullet.weapon,
                             .flown = flown,
                             .power = bullet.power,
                             .hot = bullet.hot,
                             .head = head,
                             .bounced = bullet.bounced});
}

// Back the way it came, but to the middle of the shooter's body instead of the eyes.
void reflect_bullet(Sim& sim, const Bullet& bullet, FighterId by, const Impact& impact) {
    const bool crouched = sim.fighters[bullet.shooter].crouched;
    const float below_eyes = eye_height(sim, crouched) - body_height(sim, crouched) / 2;
    const Vec3 to = bullet.leg_from - geom::up_at(sim.arena->shape, bullet.leg_from) * below_eyes;
    Bullet back = bullet;
    back.shot = sim.next_shot++;
    back.shooter = by;
    back.position = back.leg_from = impact.point;
    back.direction = geom::normalised(to - impact.point).value_or(-bullet.direction);
    back.flown = std::min(impact.flown, range);
    back.power = 1;
    back.hot = false;
    sim.bullets.push_back(back);
}

void hit_fighter(Sim& sim, const Bullet& bullet, FighterId target, const Impact& impact) {
    if (are_allies(sim, bullet.shooter, target)) return;
    if (has_effect(sim, target, EffectKind::reflects)) return reflect_bullet(sim, bullet, target, impact);
    const bool head = !bullet.fixed_damage && is_headshot(sim, target, impact.point);
    queue_hit(sim, {.target = target,
                    .amount = damage_of(sim, bullet, impact.flown, head),
                    .from = bullet.leg_from,
                    .cause = cause_of(bullet),
                    .head = head,
                    .shot = bullet.shot});
    irradiate_by_shot(sim, bullet.shot, bullet.shooter, target);
}

void hit_photon_shield(Sim& sim, const Bullet& bullet, FighterId holder, const Impact& impact) {
    if (are_allies(sim, bullet.shooter, holder)) return;
    sim.events.push_back(ShieldStopped{holder, bullet.shooter, impact.point});
    queue_hit(sim, {.target = holder,
                    .amount = damage_of(sim, bullet, impact.flown, false),
                    .from = bullet.leg_from,
                    .cause = cause_of(bullet),
                    .on_shield = true,
                    .shot = bullet.shot});
}

void hit(Sim& sim, const Bullet& bullet, const Impact& impact) {
    const auto number = impact.met.struck.number;
    const auto damage = [&] { return damage_of(sim, bullet, impact.flown, false); };
    switch (impact.met.struck.kind) {
        case StruckKind::fighter: return hit_fighter(sim, bullet, FighterId(number), impact);
        case StruckKind::photon_shield: return hit_photon_shield(sim, bullet, FighterId(number), impact);
        case StruckKind::guardian:
            return hit_guardian(sim, *find_guardian(sim, GuardianId(number)), cause_of(bullet), damage(), bullet.shot);
        case StruckKind::guardian_shield:
            return hit_guardian_shield(sim, *find_guardian(sim, GuardianId(number)), cause_of(bullet), damage(),
                                       impact.point, bullet.shot, true);
        case StruckKind::helper:
            return hit_helper(sim, *std::ranges::find(sim.laid->helpers, HelperId(number), &Helper::number),
                              cause_of(bullet), damage(), impact.point);
        default: return;
    }
}

// The shooter's link that turns this bullet, if any.
const Link* link_for(const Sim& sim, const Bullet& bullet) {
    const auto& links = sim.laid->links;
    const auto link = std::ranges::find_if(links, [&](const Link& other) {
        if (other.owner != bullet.shooter) return false;
        return bullet.shot & predicted ? (bullet.shot & ~predicted) >= other.first_tick
                                       : bullet.shot >= other.first_shot;
    });
    return link == links.end() ? nullptr : &*link;
}

// A bullet turns only if no wall covers the target from there.
void turn_to(const Sim& sim, FighterId target, Bullet& bullet) {
    if (!can_hit(sim, bullet.shooter, bullet.position, target)) return;
    const Vec3 way = target_of(sim, sim.fighters[target]).middle() - bullet.position;
    bullet.direction = geom::normalised(way).value_or(bullet.direction);
    bullet.leg_from = bullet.position;
}

void bounce(Sim& sim, Bullet& bullet, const Impact& impact) {
    sim.events.push_back(Ricochet{bullet.shooter, impact.point});
    bullet.direction = reflect_direction(*impact.met.wall, bullet.direction);
    bullet.position = impact.point + impact.met.wall->normal * off_crystal;
    bullet.leg_from = impact.point;
    bullet.flown = impact.flown;
    bullet.bounced = true;
}

// A replica only shows bullets hitting walls. All other hits are reported by the authority.
bool is_reported(const TickContext& tick, StruckKind kind) { return !tick.is_replica() || kind <= StruckKind::piece; }

// One tick of a bullet; false when its flight is over.
bool fly(Sim& sim, const TickContext& tick, Bullet& bullet) {
    float left = std::max(0.0f, qv_base::min_number(bullet.speed / 60, range - bullet.flown));
    const Link* link = sim.laid->links.empty() ? nullptr : link_for(sim, bullet);
    do {
        const float to_turn = link ? link->gap - bullet.flown : 0;
        const bool turns = to_turn > near_enough && to_turn <= left + near_enough;
        const float step = turns ? std::min(to_turn, left) : left;
        const auto met =
            trace(sim, arena::For::Shot, bullet.position, bullet.direction, step, {.shooter = bullet.shooter});
        const Impact impact{met, bullet.position + bullet.direction * met.distance, bullet.flown + met.distance};

        if (met.struck.kind == StruckKind::nothing && impact.flown < range) {
            bullet.position = impact.point;
            bullet.flown = impact.flown;
            if (!turns) return true;
            turn_to(sim, link->target, bullet);
        } else if (met.wall && !bullet.bounced && bounces_off(sim, *met.wall, bullet.direction)) {
            bounce(sim, bullet, impact);
        } else {
            if (!tick.is_replica()) hit(sim, bullet, impact);
            if (is_reported(tick, met.struck.kind))
                sim.events.push_back(BulletEnd{bullet.shooter, impact.point, met.struck});
            return false;
        }
        left -= met.distance;
    } while (left > 0);
    return true;
}

// Lag compensation: a new bullet first flies through the past that its shooter saw.
bool catch_up(Sim& sim, const TickContext& tick, Bullet& bullet) {
    for (auto lag = sim.fighters[bullet.shooter].lag; lag > 0; --lag) {
        rewind_to(sim, bullet.shooter, lag);
        const bool flies = fly(sim, tick, bullet);
        end_rewind(sim);
        if (!flies) return false;
    }
    return true;
}

}  // namespace

void fly_bullets(Sim& sim, TickContext& tick) {
    // Reflected bullets are appended meanwhile; they fly from the next tick on.
    const std::size_t count = sim.bullets.size();
    std::size_t kept = 0;
    for (std::size_t i = 0; i < count; ++i) {
        Bullet bullet = sim.bullets[i];
        const bool is_new = i >= tick.first_new_bullet && !tick.is_replica();
        if ((!is_new || catch_up(sim, tick, bullet)) && fly(sim, tick, bullet)) sim.bullets[kept++] = bullet;
    }
    const auto first = sim.bullets.begin();
    sim.bullets.erase(first + static_cast<std::ptrdiff_t>(kept), first + static_cast<std::ptrdiff_t>(count));
}

}  // namespace qv_sim::game

#include "qv_sim/game/helpers.hpp"

#include <algorithm>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/perception.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/damage.hpp"
#include "qv_sim/game/ground.hpp"
#include "qv_sim/game/guardians.hpp"
#include "qv_sim/game/hiding.hpp"
#include "qv_sim/game/laid.hpp"
#include "qv_sim/game/motion.hpp"
#include "qv_sim/game/shot_orders.hpp"
#include "qv_sim/game/teams.hpp"
#include "qv_sim/game/trace.hpp"
#include "qv_sim/game/weapons.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/rng/stream.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::game {
namespace {

constexpr std::uint64_t wander_domain = 278;
constexpr float shot_range = 200;
constexpr float least_step = 0.1f;
constexpr Tick retarget_interval = 6;  // ticks between two choices of a target
constexpr Tick lost_after = 120;

const config::RaceUltimate& rules_of(const Sim& sim, const Helper& helper) {
    return sim.config->races.race(sim.fighters[helper.owner].race).ultimate;
}

Vec3 eyes(const Sim& sim, const Helper& helper) {
    return helper.motion.position + helper.motion.up * eye_height(sim, false);
}

// --- Where helpers stand ---

Vec3 turned_about(Vec3 up, Vec3 forward, float degrees) {
    const auto frame = geom::frame_basis(up, forward);
    const auto [sin, cos] = geom::sin_cos_deg(degrees);
    return frame.forward * cos + frame.side * sin;
}

// A place beside the owner, nearer than asked if a wall is in the way, and never farther than a room is wide.
struct Place {
    Vec3 way;  // from the owner, a unit vector
    Vec3 feet;
};
Place place_beside(const Sim& sim, const Fighter& owner, float bearing, float gap) {
    gap = std::min(gap, sim.arena->shape.room_size);
    const Vec3 up = owner.motion.up;
    const Vec3 way = turned_about(up, {}, bearing);
    const Vec3 middle = owner.motion.position + up * (body_height(sim, false) / 2);
    const float radius = sim.config->fighter.capsule_radius;
    const auto here = site(sim);
    if (const auto wall = arena::sweep_sphere(here, middle, middle + way * gap, radius)) gap = wall->distance;
    const auto feet = [&](float away) { return owner.motion.position + way * away; };
    while (gap > radius && !arena::can_stand(here, feet(gap), {radius, body_height(sim, false)}))
        gap -= std::max(radius, least_step);
    return {way, feet(std::max(gap, 0.0f))};
}

void put_at(const Sim& sim, Helper& helper, Vec3 feet, Vec3 facing) {
    auto& motion = helper.motion;
    motion = {};
    motion.position = feet;
    motion.up = geom::up_at(sim.arena->shape, feet);
    motion.facing = geom::frame_basis(motion.up, facing).forward;
    helper.room = arena::room_under(site(sim), feet);
}

void walk(Sim& sim, Helper& helper, float speed, Vec2 direction, Vec3 look) {
    auto terms = terms_in(sim, helper.room);
    terms.speed = speed;
    terms.body = {sim.config->fighter.capsule_radius, body_height(sim, false)};
    const auto here = site(sim);
    movement::step(here, terms, {.direction = direction, .look = look}, helper.motion);
    helper.room = arena::room_under(here, helper.motion.position);
}

// --- Whom they shoot at ---

bool can_find(const Sim& sim, const Helper& helper, const Fighter& enemy) {
    const Vec3 eye = eyes(sim, helper);
    if (is_hidden_by_dark(sim, helper.owner, eye, target_of(sim, enemy).middle())) return false;
    if (statue_of(sim, enemy.number)) return true;
    return !hidden_from(sim, helper.owner, enemy.number) && !concealed_from(sim, eye, enemy.number);
}

void choose_target(const Sim& sim, Helper& helper) {
    const auto here = site(sim);
    const Vec3 eye = eyes(sim, helper);
    float nearest = sim.config->perception.sight_range;
    helper.target.reset();
    for (const auto& enemy : sim.fighters) {
        if (!enemy.is_standing() || !are_enemies(sim, helper.owner, enemy.number)) continue;
        const Vec3 middle = target_of(sim, enemy).middle();
        const float away = distance(eye, middle);
        if (!(away < nearest) || !can_find(sim, helper, enemy) ||
            !arena::line_clear(here, arena::For::Sight, eye, middle))
            continue;
        nearest = away;
        helper.target = enemy.number;
    }
}

// --- Copies ---

void plan_turn(const Sim& sim, Helper& copy, bool turns) {
    const auto& rules = rules_of(sim, copy);
    auto draw = rng::Stream::keyed(sim.seed, wander_domain, std::uint64_t{sim.tick} * 256 + copy.number);
    const float angle = draw.range(-120, 120);
    const Tick spare = rules.period_most - std::min<Tick>(rules.period, rules.period_most);
    copy.next_turn = qv_base::add_ticks(sim.tick, rules.period + draw.below(spare + 1));
    if (turns) copy.motion.facing = turned_about(copy.motion.up, copy.motion.facing, angle);
}

void wander(Sim& sim, Helper& copy) {
    const auto& body = sim.config->fighter;
    const float pace = body.run_speed * body.walk_speed_factor;
    walk(sim, copy, pace, {0, 1}, copy.motion.facing);
    const bool blocked = copy.motion.grounded && dot(copy.motion.velocity, copy.motion.facing) < pace / 4;
    if (blocked || sim.tick >= copy.next_turn) plan_turn(sim, copy, true);
}

void shoot_like_owner(Sim& sim, Helper& copy) {
    const auto& rules = rules_of(sim, copy);
    if (!copy.target || sim.tick < copy.next_shot) return;
    const auto in_hand = sim.fighters[copy.owner].in_hand;
    sim.shot_orders.push_back({.shooter = copy.owner,
                               .target = *copy.target,
                               .weapon = fires_bullets(sim, in_hand) ? in_hand : config::Weapon::Pistol,
                               .damage = hundredths(rules.damage),
                               .from = eyes(sim, copy)});
    copy.next_shot = qv_base::add_ticks(sim.tick, rules.shot_period);
}

// --- Agents ---

// They fire in turn, together as often as one pistol.
Tick agents_pause(const Sim& sim, const config::RaceUltimate& rules) {
    const Tick interval = firearm(sim, config::Weapon::Pistol).shot_interval;
    return qv_base::saturate<Tick>(std::uint64_t{interval} * rules.count);
}

void keep_close(Sim& sim, Helper& agent) {
    const auto& owner = sim.fighters[agent.owner];
    const auto& rules = rules_of(sim, agent);
    const auto place = place_beside(sim, owner, agent.bearing, rules.gap);
    const Vec3 rise = owner.motion.up * eye_height(sim, false);
    agent.cut_off =
        arena::line_clear(site(sim), arena::For::Sight, eyes(sim, agent), place.feet + rise) ? 0 : agent.cut_off + 1;
    if (agent.cut_off >= lost_after) {
        agent.cut_off = 0;
        return put_at(sim, agent, place.feet, owner.motion.facing);
    }

    const Vec3 up = agent.motion.up;
    const Vec3 look =
        agent.target ? target_of(sim, sim.fighters[*agent.target]).middle() - eyes(sim, agent) : owner.motion.facing;
    const auto [forward, right] = geom::frame_basis(up, look);
    const Vec3 way = place.feet - agent.motion.position;
    Vec2 direction{dot(way, right), dot(way, forward)};  // slower within the last metre
    if (length(direction) > 1) direction = direction * (1 / length(direction));
    walk(sim, agent, sim.config->fighter.run_speed * rules.speed, direction, forward);
}

void land(Sim& sim, const Helper& agent, const TraceHit& met, Vec3 from, Vec3 point) {
    const Cause cause = by_ultimate(agent.owner);
    const std::int32_t amount = hundredths(rules_of(sim, agent).damage);
    const auto number = met.struck.number;
    const auto fighter = FighterId(number);
    switch (met.struck.kind) {
        case StruckKind::fighter:
            sim.damage.push_back({.target = fighter, .amount = amount, .from = from, .cause = cause});
            return;
        case StruckKind::photon_shield:
            sim.events.push_back(ShieldStopped{fighter, agent.owner, point});
            sim.damage.push_back(
                {.target = fighter, .amount = amount, .from = from, .cause = cause, .on_shield = true});
            return;
        case StruckKind::helper:
            return hit_helper(sim, *std::ranges::find(sim.laid->helpers, HelperId(number), &Helper::number), cause,
                              amount, point);
        case StruckKind::guardian: return hit_guardian(sim, *find_guardian(sim, GuardianId(number)), cause, amount);
        case StruckKind::guardian_shield:
            return hit_guardian_shield(sim, *find_guardian(sim, GuardianId(number)), cause, amount, point, 0, false);
        default: return;
    }
}

void shoot_hitscan(Sim& sim, Helper& agent) {
    if (!agent.target || sim.tick < agent.next_shot) return;
    const Vec3 from = eyes(sim, agent);
    const auto direction = geom::normalised(target_of(sim, sim.fighters[*agent.target]).middle() - from);
    if (!direction) return;
    const auto met =
        trace(sim, arena::For::Shot, from, *direction, shot_range, {.shooter = agent.owner, .spare_allies = true});
    const Vec3 to = from + *direction * met.distance;
    land(sim, agent, met, from, to);
    sim.events.push_back(HelperShot{agent.owner, agent.target, from, to, met.struck});
    sim.heard.push_back({from, agent.owner, config::Weapon::Pistol});
    agent.next_shot = qv_base::add_ticks(sim.tick, agents_pause(sim, rules_of(sim, agent)));
}

void act(Sim& sim, Helper& helper) {
    if ((sim.tick + helper.number) % retarget_interval == 0) choose_target(sim, helper);
    if (helper.kind == HelperKind::copy) {
        wander(sim, helper);
        shoot_like_owner(sim, helper);
    } else {
        keep_close(sim, helper);
        shoot_hitscan(sim, helper);
    }
}

// --- Coming and going ---

std::optional<HelperId> free_number(Laid& laid) {
    for (int tries = 0; tries < 256; ++tries) {
        const HelperId number = laid.next_helper++;
        if (std::ranges::find(laid.helpers, number, &Helper::number) == laid.helpers.end()) return number;
    }
    return std::nullopt;
}

void summon_helper(Sim& sim, const Fighter& owner, HelperKind kind, std::uint32_t place) {
    const auto number = free_number(*sim.laid);
    if (!number) return;
    const auto& rules = sim.config->races.race(owner.race).ultimate;
    const bool copy = kind == HelperKind::copy;
    const Tick interval = copy ? Tick{rules.shot_period} : agents_pause(sim, rules);
    Helper helper{.number = *number,
                  .owner = owner.number,
                  .kind = kind,
                  .health = std::max(hundredths(rules.health), 1),
                  .next_shot = qv_base::add_ticks(
                      sim.tick, qv_base::saturate<Tick>(std::uint64_t{interval} * place / rules.count)),
                  .bearing = 360 * static_cast<float>(place) / static_cast<float>(rules.count)};
    const auto [way, feet] =
        place_beside(sim, owner, helper.bearing, copy ? 4 * sim.config->fighter.capsule_radius : rules.gap);
    put_at(sim, helper, feet, copy ? way : owner.motion.facing);
    if (copy) plan_turn(sim, helper, false);
    sim.laid->helpers.push_back(helper);
}

void report_gone(Sim& sim, const Helper& helper, HelperEnd why) {
    sim.events.push_back(HelperGone{helper.number, helper.owner, helper.motion.position, why});
}

}  // namespace

void run_helpers(Sim& sim, TickContext& tick) {
    fire_ordered_shots(sim, tick);
    for (auto& helper : sim.laid->helpers) act(sim, helper);
}

void remove_helpers(Sim& sim, TickContext&) {
    std::erase_if(sim.laid->helpers, [&](const Helper& helper) {
        if (helper.health > 0) return false;
        report_gone(sim, helper, HelperEnd::destroyed);
        return true;
    });
}

void summon_helpers(Sim& sim, const Fighter& owner, HelperKind kind) {
    const std::uint32_t count = sim.config->races.race(owner.race).ultimate.count;
    for (std::uint32_t place = 0; place < count; ++place) summon_helper(sim, owner, kind, place);
}

void dismiss_helpers(Sim& sim, FighterId owner, HelperEnd why) {
    std::erase_if(sim.laid->helpers, [&](const Helper& helper) {
        if (helper.owner != owner) return false;
        report_gone(sim, helper, why);
        return true;
    });
}

void hit_helper(Sim& sim, Helper& helper, const Cause& cause, std::int32_t amount, Vec3 point) {
    const bool aimed =
        cause.kind == CauseKind::weapon || cause.kind == CauseKind::ultimate || cause.kind == CauseKind::strike;
    if (aimed && !are_enemies(sim, helper.owner, cause.fighter)) return;
    const std::int32_t taken = std::min(helper.health, amount);
    if (taken <= 0) return;
    helper.health -= taken;
    sim.events.push_back(HelperHit{helper.number, helper.owner, cause, taken, point});
}

}  // namespace qv_sim::game

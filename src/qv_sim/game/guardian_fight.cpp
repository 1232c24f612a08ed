#include <algorithm>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/guardian.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/damage.hpp"
#include "qv_sim/game/guardians.hpp"
#include "qv_sim/game/trace.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/rng/stream.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

// The blows and the black beams of guardians.
namespace qv_sim::game {
namespace {

constexpr std::uint64_t hold_domain = 276;
constexpr float beam_length = 200;       // m
constexpr float least_aim = 0.001f;      // m: nearer points have no direction
constexpr float standing_still = 0.05f;  // m that it may move while it charges

Vec3 shoulder(const Sim& sim, const Guardian& guardian) {
    return guardian.motion.position + guardian.motion.up * sim.config->guardian.hand_height;
}

std::optional<Vec3> aim_at(const Sim& sim, const Guardian& guardian, Vec3 point) {
    const Vec3 way = point - shoulder(sim, guardian);
    return length(way) > least_aim ? geom::normalised(way) : std::nullopt;
}

// --- The beam ---

TraceHit trace_beam(const Sim& sim, const Guardian& guardian, Vec3 direction) {
    const Vec3 from = shoulder(sim, guardian);
    auto best = trace_walls(sim, arena::For::Shot, from, direction, beam_length, no_fighter);
    if (const auto shield = first_shield(sim, from, from + direction * best.distance, no_fighter))
        if (shield->distance < best.distance)
            best = {{StruckKind::photon_shield, shield->holder.value}, shield->distance};
    for (const auto& fighter : sim.fighters) {
        if (!fighter.is_standing()) continue;
        const auto distance = cast_at(target_of(sim, fighter), from, direction, best.distance);
        if (distance && *distance < best.distance) best = {{StruckKind::fighter, fighter.number.value}, *distance};
    }
    return best;
}

void lower_hand(Guardian& guardian) {
    guardian.beam_charge = guardian.beam_hold = 0;
    guardian.beam_stopped = false;
    guardian.aim = {};
}

void fire(Sim& sim, Guardian& guardian, Vec3 direction) {
    const auto& config = sim.config->guardian;
    const Vec3 from = shoulder(sim, guardian);
    const auto hit = trace_beam(sim, guardian, direction);
    lower_hand(guardian);
    guardian.beam_rest = qv_base::saturate<std::uint16_t>(config.beam_interval - config.beam_charge);
    const bool on_shield = hit.struck.kind == StruckKind::photon_shield;
    if (on_shield || hit.struck.kind == StruckKind::fighter)
        sim.damage.push_back({.target = FighterId(hit.struck.number),
                              .amount = hundredths(config.beam_damage),
                              .from = from + direction * config.hand_reach,
                              .cause = by_guardian(guardian.number),
                              .on_shield = on_shield});
    sim.events.push_back(GuardianBeam{guardian.number, from + direction * std::min(config.hand_reach, hit.distance),
                                      from + direction * hit.distance, hit.struck});
}

bool is_stopped(const Sim& sim, const Guardian& guardian, Vec3 direction) {
    const Struck target_shield{StruckKind::photon_shield, guardian.target->value};
    return sim.fighters[*guardian.target].shield.phase == ShieldPhase::open &&
           trace_beam(sim, guardian, direction).struck == target_shield;
}

// A charged beam is sometimes held for a random time.
Tick pick_hold_time(const Sim& sim, const Guardian& guardian) {
    const auto& config = sim.config->guardian;
    auto stream = rng::Stream::keyed(sim.seed, hold_domain, std::uint64_t{sim.tick} * 65536 + guardian.number);
    if (!(stream.unit() < config.beam_hold_chance)) return 0;
    return config.beam_hold_min + stream.below(config.beam_hold_max - config.beam_hold_min + 1);
}

void charge(Sim& sim, Guardian& guardian, Vec3 direction) {
    const Vec3 feet = guardian.motion.position;
    guardian.aim = direction;
    if (guardian.beam_charge == 0 || distance(feet, guardian.charge_from) > standing_still) {
        guardian.beam_charge = 1;
        guardian.beam_hold = 0;
        guardian.beam_stopped = false;
        guardian.charge_from = feet;
        return;
    }
    if (guardian.beam_charge < sim.config->guardian.beam_charge) {
        ++guardian.beam_charge;
        return;
    }
    if (guardian.beam_hold == 0) {
        guardian.beam_hold = qv_base::saturate<std::uint16_t>(pick_hold_time(sim, guardian));
        if (guardian.beam_hold == 0) return fire(sim, guardian, direction);
        guardian.beam_stopped = is_stopped(sim, guardian, direction);
        return;
    }
    --guardian.beam_hold;
    const bool stopped = is_stopped(sim, guardian, direction);
    if (guardian.beam_hold == 0 || (guardian.beam_stopped && !stopped)) return fire(sim, guardian, direction);
    guardian.beam_stopped = stopped;
}

// --- The blow ---

std::optional<FighterId> nearest_in_reach(const Sim& sim, const Guardian& guardian) {
    const Vec3 from = middle(sim, guardian);
    float reach = sim.config->guardian.strike_reach;
    std::optional<FighterId> nearest;
    for (const auto& fighter : sim.fighters) {
        if (!fighter.is_standing()) continue;
        const Vec3 chest = middle(sim, fighter);
        const float away = distance(from, chest);
        if (!(away <= reach) || (nearest && away == reach)) continue;
        if (!arena::line_clear(site(sim), arena::For::Sight, eyes(sim, guardian), chest)) continue;
        nearest = fighter.number;
        reach = away;
    }
    return nearest;
}

void land_blow(Sim& sim, Guardian& guardian) {
    const auto& config = sim.config->guardian;
    guardian.swing_rest = qv_base::saturate<std::uint8_t>(config.strike_interval - config.strike_windup);
    const auto struck = nearest_in_reach(sim, guardian);
    if (struck)
        sim.damage.push_back({.target = *struck,
                              .amount = hundredths(config.strike_damage),
                              .from = eyes(sim, guardian),
                              .cause = by_guardian(guardian.number)});
    sim.events.push_back(GuardianBlow{guardian.number, struck});
}

void strike(Sim& sim, Guardian& guardian) {
    if (guardian.swing_left > 0) {
        if (--guardian.swing_left == 0) land_blow(sim, guardian);
        return;
    }
    if (guardian.swing_rest > 0 || !nearest_in_reach(sim, guardian)) return;
    guardian.swing_left = qv_base::saturate<std::uint8_t>(sim.config->guardian.strike_windup.count);
    sim.events.push_back(GuardianSwing{guardian.number});
}

void fight(Sim& sim, Guardian& guardian) {
    if (const auto direction = beam_aim(sim, guardian)) return charge(sim, guardian, *direction);
    lower_hand(guardian);
    strike(sim, guardian);
}

// --- Orders of films and ranges ---

void obey(Sim& sim, Guardian& guardian) {
    auto& orders = sim.guardians->orders;
    const auto order = std::ranges::find_if(
        orders, [&](const GuardianOrder& other) { return other.beam && other.guardian == guardian.number; });
    if (order == orders.end() || guardian.beam_rest > 0) return;
    const auto direction = aim_at(sim, guardian, order->towards);
    if (direction && guardian.beam_charge < sim.config->guardian.beam_charge) {
        guardian.aim = *direction;
        ++guardian.beam_charge;
        return;
    }
    orders.erase(order);
    if (direction)
        fire(sim, guardian, *direction);
    else
        lower_hand(guardian);
}

}  // namespace

std::optional<Vec3> beam_aim(const Sim& sim, const Guardian& guardian) {
    if (guardian.beam_rest > 0 || guardian.swing_left > 0 || !guardian.target) return std::nullopt;
    const auto& target = sim.fighters[*guardian.target];
    if (!target.is_standing()) return std::nullopt;
    const Vec3 chest = middle(sim, target);
    if (!(distance(middle(sim, guardian), chest) > sim.config->guardian.strike_reach)) return std::nullopt;
    if (!arena::line_clear(site(sim), arena::For::Sight, shoulder(sim, guardian), chest)) return std::nullopt;
    return aim_at(sim, guardian, chest);
}

void run_guardian_attacks(Sim& sim, TickContext&) {
    for (auto& guardian : sim.guardians->all) {
        if (guardian.scripted)
            obey(sim, guardian);
        else if (guardian.state != GuardianState::rises)
            fight(sim, guardian);
    }
}

}  // namespace qv_sim::game

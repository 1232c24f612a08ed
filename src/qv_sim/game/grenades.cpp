#include "qv_sim/game/grenades.hpp"

#include <algorithm>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/blast.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/grenade_flight.hpp"
#include "qv_sim/game/hands.hpp"
#include "qv_sim/game/shots.hpp"
#include "qv_sim/game/trace.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/grenades.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/tick.hpp"

namespace qv_sim::game {

namespace {

FlightStep fly(const Sim& sim, Grenade& grenade) {
    movement::Flight flight{grenade.position, grenade.velocity};
    const auto step = advance_flight(sim, flight, {.shooter = grenade.owner, .guardian_shields = false});
    grenade.position = flight.position;
    grenade.velocity = flight.velocity;
    if (step.end == FlightEnd::rests) grenade.rest = Rest{step.struck, step.normal};
    return step;
}

void report_flight(Sim& sim, const Grenade& grenade, const FlightStep& step) {
    if (step.end == FlightEnd::rests) sim.events.push_back(GrenadeRests{grenade.number, grenade.position});
    if (step.end != FlightEnd::bounced) return;
    if (step.struck.kind == StruckKind::photon_shield)
        sim.events.push_back(ShieldStopped{FighterId(step.struck.number), grenade.owner, grenade.position});
    sim.events.push_back(GrenadeBounced{grenade.number, grenade.position, grenade.velocity, step.struck});
}

// In a replica, only its own fighter's grenades go off by themselves. The authority reports the others.
bool goes_off(const Sim& sim, const TickContext& tick, const Grenade& grenade) {
    return sim.tick >= grenade.blast_at && tick.acts(grenade.owner);
}

void go_off(Sim& sim, const TickContext& tick, const Grenade& grenade) {
    sim.events.push_back(
        GrenadeExploded{grenade.owner, grenade.number, grenade.position, grenade.rest ? grenade.rest->on : Struck{}});
    if (!tick.is_replica()) blast(sim, {grenade.position, grenade.owner, grenade.hot});
}

std::uint32_t next_number(Sim& sim, const TickContext& tick) {
    return tick.is_replica() ? sim.tick | predicted : sim.next_grenade++;
}

void blast_in_hands(Sim& sim, const TickContext& tick) {
    for (auto& fighter : sim.fighters) {
        const auto& hand = fighter.hand;
        if (!fighter.in_play || !hand.is_live() || !hand.blast_at || sim.tick < *hand.blast_at) continue;
        if (!tick.acts(fighter.number)) continue;
        go_off(sim, tick,
               {.number = next_number(sim, tick),
                .owner = fighter.number,
                .hot = hand.hot,
                .position = eyes(sim, fighter)});
        use_up_grenade(sim, fighter);
    }
}

void fly_all(Sim& sim, const TickContext& tick) {
    std::size_t kept = 0;
    for (std::size_t i = 0; i < sim.flying.size(); ++i) {
        Grenade grenade = sim.flying[i];
        if (goes_off(sim, tick, grenade)) {
            go_off(sim, tick, grenade);
            continue;
        }
        const auto done = fly(sim, grenade);
        if (!tick.is_replica()) report_flight(sim, grenade, done);
        if (done.end == FlightEnd::rests)
            sim.lying.push_back(grenade);
        else
            sim.flying[kept++] = grenade;
    }
    sim.flying.resize(kept);
}

void blast_lying(Sim& sim, const TickContext& tick) {
    std::erase_if(sim.lying, [&](const Grenade& grenade) {
        if (!goes_off(sim, tick, grenade)) return false;
        go_off(sim, tick, grenade);
        return true;
    });
}

Vec3 throw_velocity(const Sim& sim, const Fighter& fighter) {
    return fighter.motion.facing * sim.config->weapons.grenade.speed;
}

Grenade from_hand(const Sim& sim, const Fighter& fighter, std::uint32_t number) {
    const Tick fuse = qv_base::add_ticks(sim.tick, sim.config->weapons.grenade.fuse);
    return {.number = number,
            .owner = fighter.number,
            .hot = fighter.hand.hot,
            .position = eyes(sim, fighter),
            .blast_at = fighter.hand.blast_at.value_or(fuse)};
}

void let_fly(Sim& sim, const Grenade& grenade) {
    sim.flying.push_back(grenade);
    sim.grenades_due = std::min(sim.grenades_due, grenade.blast_at);
    sim.events.push_back(GrenadeThrown{grenade.owner, grenade.number, grenade.position, grenade.velocity});
}

}  // namespace

void fly_grenades(Sim& sim, TickContext& tick) {
    const bool due = sim.tick >= sim.grenades_due;
    if (due) blast_in_hands(sim, tick);
    fly_all(sim, tick);
    if (!due) return;
    blast_lying(sim, tick);
    sim.grenades_due = next_blast(sim);
}

void throw_from_hand(Sim& sim, const TickContext& tick, Fighter& fighter) {
    auto grenade = from_hand(sim, fighter, next_number(sim, tick));
    grenade.velocity = throw_velocity(sim, fighter);
    let_fly(sim, grenade);
    use_up_grenade(sim, fighter);
}

void drop_grenade(Sim& sim, Fighter& fighter) {
    if (!fighter.hand.is_live()) return;
    let_fly(sim, from_hand(sim, fighter, sim.next_grenade++));
    if (fighter.grenades > 0) --fighter.grenades;
    fighter.hand = {};
}

Tick next_blast(const Sim& sim) {
    Tick next = qv_base::never;
    for (const auto& fighter : sim.fighters)
        if (fighter.in_play && fighter.hand.is_live()) next = std::min(next, fighter.hand.blast_at.value_or(next));
    for (const auto& grenade : sim.flying) next = std::min(next, grenade.blast_at);
    for (const auto& grenade : sim.lying) next = std::min(next, grenade.blast_at);
    return next;
}

GrenadePath grenade_path(const Sim& sim, Vec3 from, Vec3 velocity, Tick ticks, FighterId thrower) {
    GrenadePath path{.points = {from}};
    path.points.reserve(std::size_t{ticks} + 1);
    movement::Flight flight{from, velocity};
    for (Tick i = 0; i < ticks; ++i) {
        const auto done = advance_flight(sim, flight, {.shooter = thrower}, true);
        path.points.push_back(flight.position);
        if (done.end != FlightEnd::rests) continue;
        path.rest_normal = done.normal;
        break;
    }
    return path;
}

GrenadePath throw_preview(const Sim& sim, const Fighter& fighter) {
    const auto& config = sim.config->weapons.grenade;
    const auto& hand = fighter.hand;
    const Tick swing = std::max<Tick>(qv_base::ticks_between(hand.is_live() ? hand.swing : 0, config.swing_time), 1);
    const Tick left = hand.blast_at ? qv_base::ticks_between(sim.tick, *hand.blast_at) : config.fuse.count;
    return grenade_path(sim, eyes(sim, fighter), throw_velocity(sim, fighter), qv_base::ticks_between(swing, left),
                        fighter.number);
}

}  // namespace qv_sim::game

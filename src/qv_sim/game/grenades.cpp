#include "qv_sim/game/grenades.hpp"

#include <algorithm>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/game/blast.hpp"
#include "qv_sim/game/body.hpp"
#include "qv_sim/game/hands.hpp"
#include "qv_sim/game/shots.hpp"
#include "qv_sim/game/trace.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/movement/flight.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/grenades.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"
#include "qv_sim/sim/tick.hpp"

namespace qv_sim::game {

namespace {

float gravity_at(const Sim& sim, Vec3 point) {
    const auto& biomes = sim.config->biomes;
    const float gravity = sim.config->arena.gravity;
    if (!biomes.biome_features) return gravity;
    const auto biome = sim.arena->layouts[arena::room_under(site(sim), point)].biome;
    return biome == config::Biome::Regolith ? gravity * biomes.regolith.gravity_factor : gravity;
}

Vec3 away_from(const Target& body, Vec3 point, Vec3 otherwise) {
    const Vec3 line = body.high() - body.low();
    const float size = dot(line, line);
    const float share = size > 0 ? std::clamp(dot(point - body.low(), line) / size, 0.0f, 1.0f) : 0;
    const Vec3 away = point - (body.low() + line * share);
    return length(away) >= 1e-6f ? geom::normalised(away).value_or(otherwise) : otherwise;
}

Vec3 normal_of(const Sim& sim, const TraceHit& met, Vec3 point, Vec3 direction) {
    const auto number = met.struck.number;
    switch (met.struck.kind) {
        case StruckKind::fighter: return away_from(target_of(sim, sim.fighters[number]), point, -direction);
        case StruckKind::guardian: {
            const auto guardian = std::ranges::find(sim.guardians->all, number, &Guardian::number);
            return away_from(target_of(sim, *guardian), point, -direction);
        }
        case StruckKind::helper: {
            const auto helper = std::ranges::find(sim.laid->helpers, number, &Helper::number);
            return away_from(target_of(sim, *helper), point, -direction);
        }
        case StruckKind::photon_shield: {
            const Vec3 facing = shield_facing(sim.fighters[number]);
            return dot(facing, direction) > 0 ? -facing : facing;
        }
        default: return met.wall ? met.wall->normal : -direction;
    }
}

enum class Flown { on, bounced, rests };
struct Step {
    Flown flown = Flown::on;
    Struck struck = {};
    Vec3 normal = {};
};

// One tick of flight. `look` finds what stands first in the way, as trace() does.
template <class Look>
Step step(const Sim& sim, movement::Flight& flight, const Look& look) {
    const auto& config = sim.config->weapons.grenade;
    const auto& shape = sim.arena->shape;
    const auto leap = movement::next_leap(shape, flight, gravity_at(sim, flight.position));
    const float way = length(leap.way);
    if (!std::isfinite(way)) {
        flight.velocity = {};
        return {.flown = Flown::rests, .normal = geom::up_at(shape, flight.position)};
    }
    const Vec3 direction = way > 0 ? leap.way / way : Vec3{};
    const TraceHit met = way > 0 ? look(flight.position, direction, way) : TraceHit{};
    if (met.struck.kind == StruckKind::nothing) {
        movement::flown(flight, leap);
        return {};
    }
    const Vec3 normal = normal_of(sim, met, flight.position + direction * met.distance, direction);
    const bool soft = met.struck.kind == StruckKind::fighter || met.struck.kind == StruckKind::guardian;
    movement::bounced(flight, leap, met.distance, normal, soft ? config.bounce_fighter : config.bounce, config.slide);
    const bool can_lie = met.struck.kind == StruckKind::floor || met.struck.kind == StruckKind::piece;
    if (!can_lie || !movement::comes_to_rest(shape, flight, normal, config.rest_speed))
        return {Flown::bounced, met.struck, normal};
    flight.velocity = {};
    return {Flown::rests, met.struck, normal};
}

Step fly(const Sim& sim, Grenade& grenade) {
    movement::Flight flight{grenade.position, grenade.velocity};
    const auto done = step(sim, flight, [&](Vec3 from, Vec3 direction, float way) {
        return trace(sim, from, direction, way, {.shooter = grenade.owner, .guardian_shields = false});
    });
    grenade.position = flight.position;
    grenade.velocity = flight.velocity;
    if (done.flown == Flown::rests) grenade.rest = Rest{done.struck, done.normal};
    return done;
}

void tell(Sim& sim, const Grenade& grenade, const Step& step) {
    if (step.flown == Flown::rests) sim.events.push_back(GrenadeRests{grenade.number, grenade.position});
    if (step.flown != Flown::bounced) return;
    if (step.struck.kind == StruckKind::photon_shield)
        sim.events.push_back(
            ShieldStopped{static_cast<FighterId>(step.struck.number), grenade.owner, grenade.position});
    sim.events.push_back(GrenadeBounced{grenade.number, grenade.position, grenade.velocity, step.struck});
}

void go_off(Sim& sim, const TickContext& tick, const Grenade& grenade) {
    if (tick.acts(grenade.owner))
        sim.events.push_back(GrenadeExploded{grenade.owner, grenade.number, grenade.position,
                                             grenade.rest ? grenade.rest->on : Struck{}});
    if (!tick.is_replica()) blast(sim, {grenade.position, grenade.owner, grenade.hot});
}

// A replica's own hand is emptied too; the blast itself comes from the authority.
void blast_in_hands(Sim& sim, const TickContext& tick) {
    for (auto& fighter : sim.fighters) {
        const auto& hand = fighter.hand;
        if (!fighter.in_play || !hand.is_live() || !hand.blast_at || sim.tick < *hand.blast_at) continue;
        if (!tick.acts(fighter.number)) continue;
        if (!tick.is_replica())
            go_off(sim, tick,
                   {.number = sim.next_grenade++,
                    .owner = fighter.number,
                    .hot = hand.hot,
                    .position = eyes(sim, fighter)});
        after_grenade(sim, fighter);
    }
}

void fly_all(Sim& sim, const TickContext& tick) {
    std::size_t kept = 0;
    for (std::size_t i = 0; i < sim.flying.size(); ++i) {
        Grenade grenade = sim.flying[i];
        if (sim.tick >= grenade.blast_at) {
            go_off(sim, tick, grenade);
            continue;
        }
        const auto done = fly(sim, grenade);
        if (!tick.is_replica()) tell(sim, grenade, done);
        if (done.flown == Flown::rests)
            sim.lying.push_back(grenade);
        else
            sim.flying[kept++] = grenade;
    }
    sim.flying.resize(kept);
}

void blast_lying(Sim& sim, const TickContext& tick) {
    std::erase_if(sim.lying, [&](const Grenade& grenade) {
        if (sim.tick < grenade.blast_at) return false;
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

}  // namespace

void fly_grenades(Sim& sim, TickContext& tick) {
    const bool due = sim.tick >= sim.grenades_due;
    if (due) blast_in_hands(sim, tick);
    fly_all(sim, tick);
    if (!due) return;
    blast_lying(sim, tick);
    sim.grenades_due = next_blast(sim);
}

void let_fly(Sim& sim, const Grenade& grenade) {
    sim.flying.push_back(grenade);
    sim.grenades_due = std::min(sim.grenades_due, grenade.blast_at);
    sim.events.push_back(GrenadeThrown{grenade.owner, grenade.number, grenade.position, grenade.velocity});
}

void throw_from_hand(Sim& sim, const TickContext& tick, Fighter& fighter) {
    auto grenade = from_hand(sim, fighter, tick.is_replica() ? sim.tick | predicted : sim.next_grenade++);
    grenade.velocity = throw_velocity(sim, fighter);
    let_fly(sim, grenade);
    after_grenade(sim, fighter);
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

GrenadePath grenade_path(const Sim& sim, Vec3 from, Vec3 velocity, Tick ticks) {
    GrenadePath path{.points = {from}};
    path.points.reserve(std::size_t{ticks} + 1);
    movement::Flight flight{from, velocity};
    for (Tick i = 0; i < ticks; ++i) {
        const auto done = step(sim, flight, [&](Vec3 at, Vec3 direction, float way) {
            return trace_walls(sim, at, direction, way, no_fighter);
        });
        path.points.push_back(flight.position);
        if (done.flown != Flown::rests) continue;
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
    return grenade_path(sim, eyes(sim, fighter), throw_velocity(sim, fighter), qv_base::ticks_between(swing, left));
}

}  // namespace qv_sim::game

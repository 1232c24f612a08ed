#include "qv_sim/game/grenade_flight.hpp"

#include <algorithm>
#include <cmath>

#include "qv_sim/config/config.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/motion.hpp"
#include "qv_sim/geom/line.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/sim.hpp"
#include "qv_sim/sim/site.hpp"

namespace qv_sim::game {

namespace {

float gravity_at(const Sim& sim, Vec3 point) {
    const auto terms = terms_in(sim, arena::room_under(site(sim), point));
    return terms.gravity * terms.gravity_factor;
}

Vec3 away_from(const Target& body, Vec3 point, Vec3 otherwise) {
    const Vec3 away = point - geom::nearest_on_line(body.low(), body.high(), point);
    return length(away) >= 1e-6f ? geom::normalised(away).value_or(otherwise) : otherwise;
}

Vec3 normal_of(const Sim& sim, const TraceHit& met, Vec3 point, Vec3 direction) {
    const auto number = met.struck.number;
    switch (met.struck.kind) {
        case StruckKind::fighter: return away_from(target_of(sim, sim.fighters[number]), point, -direction);
        case StruckKind::guardian: {
            const auto guardian = std::ranges::find(sim.guardians->all, GuardianId(number), &Guardian::number);
            return away_from(target_of(sim, *guardian), point, -direction);
        }
        case StruckKind::helper: {
            const auto helper = std::ranges::find(sim.laid->helpers, HelperId(number), &Helper::number);
            return away_from(target_of(sim, *helper), point, -direction);
        }
        case StruckKind::photon_shield: {
            const Vec3 facing = shield_facing(sim.fighters[number]);
            return dot(facing, direction) > 0 ? -facing : facing;
        }
        default: return met.wall ? met.wall->normal : -direction;
    }
}

}  // namespace

FlightStep advance_flight(const Sim& sim, movement::Flight& flight, const TraceRules& rules, bool shown) {
    const auto& config = sim.config->weapons.grenade;
    const auto& shape = sim.arena->shape;
    const auto delta = movement::flight_delta(shape, flight, gravity_at(sim, flight.position));
    const float way = length(delta.way);
    if (!std::isfinite(way)) {
        flight.velocity = {};
        return {.end = FlightEnd::rests, .normal = geom::up_at(shape, flight.position)};
    }
    const Vec3 direction = way > 0 ? delta.way / way : Vec3{};
    const TraceHit met = way == 0 ? TraceHit{}
                         : shown  ? trace_walls(sim, arena::For::Throw, flight.position, direction, way, rules.shooter)
                                  : trace(sim, arena::For::Throw, flight.position, direction, way, rules);
    if (met.struck.kind == StruckKind::nothing) {
        movement::fly(flight, delta);
        return {};
    }
    const Vec3 normal = normal_of(sim, met, flight.position + direction * met.distance, direction);
    const bool soft = met.struck.kind == StruckKind::fighter || met.struck.kind == StruckKind::guardian;
    movement::bounce(flight, delta, met.distance, normal, soft ? config.bounce_fighter : config.bounce, config.slide);
    const bool can_lie = met.struck.kind == StruckKind::floor || met.struck.kind == StruckKind::piece;
    if (!can_lie || !movement::comes_to_rest(shape, flight, normal, config.rest_speed))
        return {FlightEnd::bounced, met.struck, normal};
    flight.velocity = {};
    return {FlightEnd::rests, met.struck, normal};
}

}  // namespace qv_sim::game

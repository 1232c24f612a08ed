#include "qv_show/tape.hpp"

#include <algorithm>

#include "qv_sim/arena/arena.hpp"
#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show {

namespace {

std::optional<Turning> turning_of(const Sim& sim) {
    const Twist* twist = sim.calendar->turning_at(sim.tick);
    if (twist == nullptr) return {};
    const auto whole = static_cast<float>(twist->commit - twist->seal);
    return Turning{twist->move, static_cast<float>(sim.tick - twist->seal) / whole};
}

Body body_of(const TapeFrame& frame, std::uint16_t number, const qv_sim::movement::Motion& motion, bool known) {
    const Vec3 at = motion.position;
    return {number, in_picture(frame, at), in_picture(frame, at, motion.up), in_picture(frame, at, motion.facing),
            known};
}

// The fighter that an event teleports.
std::optional<FighterId> teleported_fighter(const Event& event) {
    if (const auto* placed = std::get_if<Placed>(&event)) return placed->fighter;
    if (const auto* respawned = std::get_if<Respawned>(&event)) return respawned->fighter;
    if (const auto* jumped = std::get_if<Jumped>(&event)) return jumped->fighter;
    if (const auto* passed = std::get_if<WallPassed>(&event)) return passed->fighter;
    return {};
}

Vec3 mix(Vec3 from, Vec3 to, float share) { return from + (to - from) * share; }

Body between(const Body& older, const Body& newer, float share) {
    Body out = newer;
    out.feet = mix(older.feet, newer.feet, share);
    out.up = engine::normalized(mix(older.up, newer.up, share));
    out.facing = engine::normalized(mix(older.facing, newer.facing, share));
    return out;
}

void blend_bodies(const std::vector<Body>& older, const std::vector<Body>& newer, float share,
                  std::vector<Body>& shown) {
    shown.assign(newer.begin(), newer.end());
    // Both lists are sorted by number.
    auto before = older.begin();
    for (Body& body : shown) {
        while (before != older.end() && before->number < body.number) ++before;
        if (before == older.end()) return;
        if (before->number == body.number && before->known && body.known && !body.teleported)
            body = between(*before, body, share);
    }
}

// Blends a turn that both frames have, or that began or ended between them.
void blend_turning(const TapeFrame& older, const TapeFrame& newer, float share, TapeFrame& shown) {
    if (older.turning) {
        const bool same = newer.turning && newer.turning->move == older.turning->move && newer.cube == older.cube;
        const float end = same ? newer.turning->done : 1;
        shown.cube = older.cube;
        shown.turning = Turning{older.turning->move, older.turning->done + (end - older.turning->done) * share};
        return;
    }
    shown.cube = newer.cube;
    shown.turning = newer.turning;
    if (shown.turning) shown.turning->done *= share;
}

}  // namespace

engine::Quat rotation(const Turning& turning) {
    Vec3 axis;
    axis[turning.move.axis] = turning.move.direction == 0 ? 1.0f : -1.0f;
    const float turned = turning.done - (turning.in_match ? 1.0f : 0.0f);
    return engine::about_axis(axis, turned * engine::pi / 2);
}

void catch_up(TapeFrame& frame, const qv_cube::Cube& cube) {
    if (!frame.turning || frame.cube == cube) return;
    frame.cube = cube;
    frame.turning->in_match = true;
}

bool turns(const TapeFrame& frame, Vec3 point) {
    return frame.turning &&
           qv_sim::geom::layer_at(frame.shape, point[frame.turning->move.axis]) == frame.turning->move.layer;
}

Vec3 in_picture(const TapeFrame& frame, Vec3 point) { return in_picture(frame, point, point); }

Vec3 in_picture(const TapeFrame& frame, Vec3 point, Vec3 direction) {
    return turns(frame, point) ? engine::rotate(rotation(*frame.turning), direction) : direction;
}

void turn_with_layer(const TapeFrame& frame, const std::optional<Turning>& before, Body& body) {
    if (!frame.turning && !before) return;
    Turning way = frame.turning ? Turning{frame.turning->move, frame.turning->done} : Turning{before->move, 1};
    if (qv_sim::geom::layer_at(frame.shape, body.feet[way.move.axis]) != way.move.layer) return;
    if (before && before->move == way.move) way.done -= before->done;
    for (Vec3* one : {&body.feet, &body.up, &body.facing}) *one = engine::rotate(rotation(way), *one);
}

void capture(const Sim& sim, std::span<const Event> events, TapeFrame& frame) {
    frame.tick = sim.tick;
    frame.gap = 0;
    frame.shape = sim.arena->shape;
    frame.cube = sim.cube;
    frame.turning = turning_of(sim);

    frame.fighters.clear();
    for (const Fighter& fighter : sim.fighters)
        frame.fighters.push_back(
            body_of(frame, fighter.number.value, fighter.motion, fighter.in_play && !fighter.unseen));
    for (const Event& event : events)
        if (const auto fighter = teleported_fighter(event); fighter && *fighter < frame.fighters.size())
            frame.fighters[*fighter].teleported = true;

    frame.guardians.clear();
    for (const Guardian& guardian : sim.guardians->all)
        frame.guardians.push_back(body_of(frame, guardian.number.value, guardian.motion, true));
    frame.helpers.clear();
    for (const Helper& helper : sim.laid->helpers)
        frame.helpers.push_back(body_of(frame, helper.number.value, helper.motion, true));
    for (auto* all : {&frame.guardians, &frame.helpers}) std::ranges::sort(*all, {}, &Body::number);
}

void blend(const TapeFrame& older, const TapeFrame& newer, float share, TapeFrame& shown) {
    const float kept = newer.tick > older.tick ? std::clamp(share, 0.0f, 1.0f) : 1;
    if (kept == 1) {
        shown = newer;
        return;
    }
    shown.tick = newer.tick;
    shown.gap = (1 - kept) * static_cast<float>(newer.tick - older.tick);
    shown.shape = newer.shape;
    blend_turning(older, newer, kept, shown);
    blend_bodies(older.fighters, newer.fighters, kept, shown.fighters);
    blend_bodies(older.guardians, newer.guardians, kept, shown.guardians);
    blend_bodies(older.helpers, newer.helpers, kept, shown.helpers);
}

}  // namespace qv_show

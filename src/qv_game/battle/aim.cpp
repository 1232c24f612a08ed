#include "qv_game/battle/aim.hpp"

#include <algorithm>

#include "qv_sim/game/body.hpp"
#include "qv_sim/game/trace.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_game {

namespace {

constexpr float far = 200;     // metres: where a shot ends that hits nothing
constexpr float close = 0.3f;  // metres: a shot that ends this close to the point has hit it

float distance_to(const Sim& sim, FighterId fighter, Vec3 from, Vec3 direction) {
    return qv_sim::game::trace(sim, qv_sim::arena::For::Shot, from, direction, far, {.shooter = fighter}).distance;
}

}  // namespace

Vec3 in_match(const TapeFrame& shown, Vec3 point, Vec3 direction) {
    if (!turns(shown, point)) return direction;
    return engine::rotate(engine::inverse(rotation(*shown.turning)), direction);
}

Aim aim(const Sim& sim, const TapeFrame& shown, const Eye& eye, FighterId number, Vec3 view) {
    const Fighter& fighter = sim.fighters[number];
    const Vec3 feet = fighter.motion.position;
    Aim aim{.eyes = qv_sim::game::eyes(sim, fighter), .look = in_match(shown, feet, view)};
    const bool from_eyes = eye.near > 0.99f || eye.outside > 0;
    const Vec3 camera = from_eyes ? aim.eyes : in_match(shown, feet, eye.place.translation);

    // Whatever is between the camera and the fighter can't be aimed at.
    const float beyond = std::max(dot(aim.eyes - camera, aim.look), 0.0f);
    const Vec3 start = camera + aim.look * beyond;
    const Vec3 point = start + aim.look * distance_to(sim, number, start, aim.look);
    aim.point = in_picture(shown, point);
    if (from_eyes) return aim;

    const Vec3 way = point - aim.eyes;
    aim.look = qv_sim::geom::normalised(way).value_or(aim.look);
    const float free = distance_to(sim, number, aim.eyes, aim.look);
    if (free < length(way) - close) aim.stopped = in_picture(shown, aim.eyes + aim.look * free);
    return aim;
}

Vec3 carried(const std::optional<Turning>& turning, const Body& old, const TapeFrame& now, FighterId fighter,
             Vec3 view) {
    const Body& body = now.fighters[fighter];
    Vec3 up = old.up;
    if (const auto& move = now.turning ? now.turning : turning) {
        const bool rides = qv_sim::geom::layer_at(now.shape, old.feet[move->move.axis]) == move->move.layer;
        const float from = turning && turning->move == move->move ? turning->done : 0;
        const float to = now.turning ? now.turning->done : 1;
        if (rides && to > from) {
            const engine::Quat way = rotation({move->move, to - from});
            view = engine::rotate(way, view);
            up = engine::rotate(way, up);
        }
    }
    return qv_sim::geom::normalised(qv_sim::geom::rotation_between(up, body.up, view)).value_or(body.facing);
}

Vec2 turned_wish(Vec2 wish, Vec3 up, Vec3 from, Vec3 to) {
    const auto told = qv_sim::geom::frame_basis(up, from), wanted = qv_sim::geom::frame_basis(up, to);
    const Vec3 way = told.side * wish.x + told.forward * wish.y;
    return {dot(way, wanted.side), dot(way, wanted.forward)};
}

}  // namespace qv_game

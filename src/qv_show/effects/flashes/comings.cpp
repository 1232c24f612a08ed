#include "qv_show/effects/flashes/comings.hpp"

#include <algorithm>
#include <cmath>

#include "qv_show/fighters/eyes/own_eyes.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

constexpr Vec3 heal_green{0.5f, 3, 0.8f}, respawn_white{1.6f, 1.8f, 2.4f}, tile_violet{1.5f, 0.8f, 3};
constexpr Vec3 pale{1.5f, 1.6f, 2.2f};

void ripple(const Moment& moment, Vec3 point, Vec3 colour) {
    const float left = moment.left(24);
    if (left <= 0) return;
    const Vec3 up = qv_sim::geom::up_at(moment.scene.frame.shape, point);
    const Vec3 above = in_picture(moment.scene.frame, point, up);
    // As slim as a body: a wall beside it would cut off part of a wider one.
    for (const float height : {0.35f, 0.9f, 1.45f})
        moment.glows.haze(moment.at(point + up * height), 0.6f, colour * (0.6f * left));
    for (const float height : {0.1f, 0.9f, 1.7f})
        moment.glows.hoop(moment.at(point + up * height), above, 0.3f + 0.9f * (1 - left), colour * left);
}

}  // namespace

void show_death(const Moment& moment, FighterId fighter) {
    const Body& body = moment.scene.frame.fighters[fighter];
    const float left = moment.left(45);
    const float outside = fighters::body_opacity(moment.scene, fighter);
    if (left <= 0 || moment.scene.opacity[fighter] <= 0 || outside <= 0) return;
    const Vec3 light = (home_light(moment.scene, fighter) * 3 + Vec3{1, 1, 1}) * outside;
    const Vec3 chest = body.feet + body.up * 1.2f;
    if (const float flashes = moment.left(10); flashes > 0)
        moment.glows.haze(chest, 1.1f * (1.2f - flashes), light * flashes);
    moment.glows.hoop(body.feet + body.up * 0.08f, body.up, 0.4f + 1.5f * (1 - left * left), light * (left * left));
    for (std::size_t i = 0; i < 14; ++i) {  // motes that rise and fade
        const float up = (1 - left) * (1.2f + 1.6f * moment.random(80 + i));
        const Vec3 at = chest + moment.direction(i) * (0.35f + 0.5f * (1 - left)) + body.up * up;
        moment.glows.spike(at, at + body.up * (0.1f + 0.12f * left), 0.022f, light * left);
    }
}

void show_respawn(const Moment& moment, FighterId fighter) {
    const Body& body = moment.scene.frame.fighters[fighter];
    const float left = moment.left(40);
    if (left <= 0 || moment.scene.opacity[fighter] <= 0) return;
    moment.glows.flares.push_back({body.feet + body.up * 2.6f, {0.8f, 0.88f, 1}, 3e5f * left * left, 6});
    if (moment.is_first_person(fighter)) return;
    const Vec3 light = home_light(moment.scene, fighter) + respawn_white * 0.5f;
    for (float height = 0.2f; height < 4; height += 0.55f)  // it fades from below
        moment.glows.haze(body.feet + body.up * height, 0.85f,
                          light * (0.3f * left * std::min(4 * left / (1 + height), 1.0f) * (1 - height / 4)));
    for (std::size_t i = 0; i < 18; ++i) {
        const float angle = 2 * engine::pi * moment.random(i), out = 0.3f + 0.35f * moment.random(40 + i);
        const Vec3 side = engine::normalized(cross(body.facing, body.up)), ahead = cross(body.up, side);
        const float up = 0.1f + (0.6f + 2.2f * moment.random(80 + i)) * (1 - left * left);
        const Vec3 at = body.feet + (side * std::cos(angle) + ahead * std::sin(angle)) * out + body.up * up;
        moment.glows.spark(at, at - body.up * (0.06f + 0.3f * left), 0.022f, light * (2 * left));
    }
}

void show_healing(const Moment& moment, const Healed& healed) {
    const float left = moment.left(36);
    const bool seen = healed.source == HealSource::medkit || healed.source == HealSource::drain;
    if (!seen || left <= 0 || moment.scene.opacity[healed.fighter] <= 0) return;
    const Body& body = moment.scene.frame.fighters[healed.fighter];
    const Vec3 middle = body.feet + body.up * (0.3f + 1.6f * (1 - left));
    for (std::size_t i = 0; i < 10; ++i)
        glimmer(moment.glows, middle + moment.direction(i) * 0.5f, body.up, moment.is_first_person(healed.fighter),
                heal_green * (2 * left));
}

void show_pickup(const Moment& moment, FighterId fighter) {
    const Body* body = moment.seen(fighter);
    const float left = moment.left(26);
    if (body == nullptr || left <= 0) return;
    for (const float height : {0.0f, 0.25f, 0.5f})
        moment.glows.hoop(body->feet + body->up * (height + 1.3f * (1 - left)), body->up, 0.5f - 0.2f * (1 - left),
                          pale * (0.8f * left * (1 - height)));
}

void show_passage(const Moment& moment, const WallPassed& passed) {
    for (const Vec3 end : {passed.from, passed.to}) ripple(moment, end, respawn_white);
}

void show_passage(const Moment& moment, const Jumped& jump) {
    for (const Vec3 end : {jump.from, jump.to}) ripple(moment, end, tile_violet);
}

void show_helper_gone(const Moment& moment, const HelperGone& gone) {
    const float left = moment.left(30);
    if (left <= 0) return;
    const Vec3 up = moment.up_at(gone.point), light = home_light(moment.scene, gone.owner) * 2;
    const Vec3 at = moment.at(gone.point), above = in_picture(moment.scene.frame, gone.point, up);
    moment.glows.haze(at + above, 0.9f, light * (0.5f * left * left));
    for (std::size_t i = 0; i < 22; ++i) {
        const Vec3 way = moment.direction(i);
        const float high = 0.2f + 1.6f * moment.random(60 + i);
        const Vec3 now = at + above * (high + 0.7f * (1 - left)) + way * (0.25f + 0.6f * (1 - left));
        moment.glows.spike(now, now + above * 0.12f, 0.025f, light * left);
    }
}

void show_erasure(const Moment& moment, Vec3 point) {
    const float left = moment.left(24);
    if (left <= 0) return;
    const Vec3 up = in_picture(moment.scene.frame, point, moment.up_at(point));
    const Vec3 floor = moment.at(point), at = floor + up * 0.35f;  // what it takes lies on the floor
    moment.glows.haze(at, 0.4f, pale * (0.35f * left * left));
    moment.glows.dust(at, 0.45f * left, darkness, left);
    for (std::size_t i = 0; i < 16; ++i) {
        const float away = (0.3f + 0.6f * moment.random(60 + i)) * left;
        const Vec3 mote = at + moment.direction(i) * away + up * (0.5f * (1 - left));
        moment.glows.spark(mote, mote + moment.direction(i) * (0.25f * left), 0.02f, pale * (2.5f * left));
    }
}

}  // namespace qv_show::effects

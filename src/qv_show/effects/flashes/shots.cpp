#include "qv_show/effects/flashes/shots.hpp"

#include <cmath>

#include "qv_base/table.hpp"
#include "qv_show/biomes.hpp"
#include "qv_show/effects/flashes/splashes.hpp"
#include "qv_show/fighters/eyes/scope.hpp"
#include "qv_show/underfoot.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

using fighters::HandPoint;
using qv_sim::config::Weapon;
using qv_sim::config::ZoneKind;

// The muzzle flash of a weapon: its length in metres, the number of flames to the sides, and its light.
struct Flash {
    float size;
    std::size_t tongues;
    float lumens;
    Vec3 colour;
};
constexpr qv_base::Table<qv_sim::config::Weapon, Flash> flashes{{
    {0, 0, 0, {}},
    {0.32f, 4, 1.5e5f, fire},
    {0.42f, 5, 7e4f, fire},  // dim, because it fires faster than lights should flash
    {0.62f, 8, 3e5f, fire},
    {0.6f, 6, 2.5e5f, fire},
    {0.7f, 6, 4e5f, beam_blue},
}};
constexpr float tail_ticks = 2.6f;  // length of a bullet's tail, which shows where it comes from
constexpr float arm = 2.5f;         // metres from eyes to muzzle; if it is farther, a copy of the shooter fired
constexpr float flash_ticks = 4, near_size = 0.35f;  // the weapon in first person is this small

// Roughly where a weapon's muzzle is, while its model isn't there.
HandPoint estimate_muzzle(const Body& body, const Fighter& fighter) {
    const Vec3 side = engine::normalized(cross(body.facing, body.up));
    const float height = fighter.crouched ? 0.85f : 1.42f;
    return {body.feet + body.up * height + side * 0.2f + body.facing * 0.9f, body.facing};
}

HandPoint muzzle_of(const Scene& scene, const Muzzles& muzzles, FighterId fighter) {
    if (fighter < muzzles.size() && muzzles[fighter]) return *muzzles[fighter];
    return estimate_muzzle(scene.frame.fighters[fighter], scene.sim.fighters[fighter]);
}

// Marks where a shot hit. Near the eye it is small, so that even eight pellets at once hide nothing. It is moved
// towards the eye, because a thing's mesh may stick out of its collision shape.
void glow_at(const Moment& moment, Vec3 point, const Struck& struck, float radius, Vec3 colour) {
    if (dot(colour, colour) <= 0) return;
    const Vec3 at = moment.at(point), way = moment.scene.eye.place.translation - at;
    const float away = length(way), before = std::min(0.25f / std::max(away, 0.01f), 0.4f);
    const float near = std::clamp(away / 7, 0.1f, 1.0f) * (1 - before);
    moment.glows.haze(at + way * before, radius * near, colour, moment.floor(point, struck));
}

}  // namespace

bool shows_map(const Scene& scene) {
    return scene.eye.follows && scene.eye.outside > 0.5f && scene.sim.fighters[scene.player].is_alive();
}

void flash(const Moment& moment, const Muzzles& muzzles, const Shot& shot) {
    const float left = moment.left(flash_ticks);
    if (left <= 0 || moment.scene.opacity[shot.fighter] <= 0) return;
    const Flash& look = flashes[shot.weapon];
    const auto [at, ahead, up] = muzzle_of(moment.scene, muzzles, shot.fighter);
    const float near = moment.is_first_person(shot.fighter) ? near_size : 1;
    if (near < 1 && fighters::scoped(moment.scene) > 0.5f) return;  // the muzzle is out of sight
    const float size = look.size * near;
    const std::size_t first = moment.glows.all.size();
    moment.glows.spike(at - ahead * (0.06f * size), at + ahead * (size * (0.6f + 0.4f * left)), 0.11f * size,
                       look.colour * (1.8f * left));
    // Gas that leaves the muzzle to all sides.
    for (std::size_t i = 0; i < look.tongues; ++i) {
        Vec3 way = moment.direction(i);
        way = engine::normalized(way - ahead * dot(way, ahead)) + ahead * (0.35f + 0.5f * moment.random(70 + i));
        moment.glows.spike(at, at + way * (size * (0.2f + 0.32f * moment.random(50 + i))), 0.05f * size,
                           look.colour * left);
    }
    moment.glows.haze(at + ahead * (0.2f * size), size * 0.55f, look.colour * (0.5f * left));
    if (near < 1) moment.glows.hold(first);
    moment.glows.flares.push_back({at + ahead * 0.3f, engine::normalized(look.colour), look.lumens * near * left, 7});
}

void line(const Moment& moment, Vec3 from, Vec3 to, Vec3 colour, float left) {
    if (left <= 0) return;
    // Drawn in pieces, because a single bar would get too thin where it leads away from the eye. They are shortest
    // where the line passes the eye.
    constexpr int pieces = 10;
    const Vec3 eye = moment.scene.eye.place.translation, way = to - from;
    const Vec3 nearest = from + way * std::clamp(dot(eye - from, way) / std::max(dot(way, way), 1e-6f), 0.0f, 1.0f);
    for (const Vec3 last : {from, to}) {
        const auto at = [&](int i) {
            return nearest + (last - nearest) * (static_cast<float>(i * i) / (pieces * pieces));
        };
        for (int i = 0; i < pieces; ++i) {
            const Vec3 start = at(i), end = at(i + 1), middle = (start + end) * 0.5f;
            const float near = std::min(distance(eye, middle) / 3, 1.0f);
            const float core = visible_radius(moment.scene, middle, 0.045f * near) * (0.35f + 0.65f * left);
            moment.glows.bar(start, end, std::max(4 * core, 0.1f * near) * 0.5f, colour * (0.06f * left));
            moment.glows.bar(start, end, core, colour * left);
        }
    }
}

void start_at_muzzle(const Scene& scene, Vec3 muzzle, Beam& beam) {
    const Vec3 off = muzzle - in_picture(scene.frame, beam.from);
    if (length(off) > arm) return;
    // A turning layer has rotated the picture: convert back to the match.
    const auto share = [&](Vec3 axis) { return dot(in_picture(scene.frame, beam.from, axis), off); };
    beam.from += Vec3{share({1, 0, 0}), share({0, 1, 0}), share({0, 0, 1})};
}

void trace(const Moment& moment, const std::optional<Vec3>& muzzle, const Beam& beam) {
    const float faded = std::clamp(1 - (moment.age - 2) / 19, 0.0f, 1.0f);
    const float left = faded * std::sqrt(faded);
    if (left <= 0) return;
    const bool own = moment.is_first_person(beam.fighter);
    const std::size_t first = moment.glows.all.size();
    const Vec3 start = own && muzzle ? moment.scene.eye.place.affine().point(*muzzle) : moment.at(beam.from);
    const Vec3 end = moment.at(beam.bounced != 0 ? beam.corner : beam.to);
    line(moment, start, end, beam_blue, left);
    if (beam.bounced != 0) line(moment, end, moment.at(beam.to), beam_blue, left);
    // Torn air spirals around it for a moment.
    const Vec3 way = end - start;
    const float whole = length(way);
    if (whole > 1 && moment.scene.quality.full_effects) {
        const Vec3 ahead = way / whole;
        const Vec3 side = engine::normalized(cross(ahead, std::abs(ahead.y) < 0.9f ? Vec3{0, 1, 0} : Vec3{1, 0, 0}));
        const Vec3 over = cross(side, ahead);
        constexpr float apart = 0.18f;  // metres
        const auto turn = [&](int i) {
            const float along = apart * static_cast<float>(i), angle = 0.7f * static_cast<float>(i);
            const float out = (0.06f + 0.1f * (1 - left)) * std::min(along / 4, 1.0f);
            return start + ahead * along + (side * std::cos(angle) + over * std::sin(angle)) * out;
        };
        const int turns = static_cast<int>(std::min(whole, 22.0f) / apart);
        for (int i = 2; i + 1 < turns; ++i)
            moment.glows.bar(turn(i), turn(i + 1), 0.006f, beam_blue * (0.5f * left * left));
    }
    if (own) moment.glows.hold(first);
    sparks(moment, beam.to, {.count = 14, .speed = 4, .ticks = 24, .colour = beam_blue});
    glow_at(moment, beam.to, beam.end, 0.5f, beam_blue * moment.left(10));
}

void impact(const Moment& moment, const BulletEnd& end) {
    const Body& shooter = moment.scene.frame.fighters[end.fighter];
    const Vec3 back = engine::normalized(shooter.feet + shooter.up * 1.5f - moment.at(end.point));
    const float left = moment.left(6);
    const auto glint = [&](Vec3 at, float radius, Vec3 colour) {
        glow_at(moment, at, end.struck, radius, colour * left);
    };
    switch (end.struck.kind) {
        case StruckKind::nothing: return;
        case StruckKind::fighter: {
            if (moment.scene.opacity[end.struck.number] <= 0 || moment.is_first_person(FighterId(end.struck.number)))
                return;
            const Vec3 light = home_light(moment.scene, FighterId(end.struck.number)) * 2.5f + Vec3{1.5f, 1.5f, 1.5f};
            glint(end.point, 0.3f, light * 0.6f);  // eight pellets may end here at once
            return sparks(moment, end.point,
                          {.count = 12, .speed = 4, .ticks = 20, .colour = light, .thick = 0.018f, .towards = back});
        }
        case StruckKind::photon_shield:
        case StruckKind::cut_plane:
            glint(end.point, 0.5f, shield_blue * 6);
            return sparks(moment, end.point, {.count = 8, .speed = 3, .ticks = 16, .colour = shield_blue * 8});
        case StruckKind::guardian_shield:
            glint(end.point, 0.6f, guardian_red);
            return sparks(moment, end.point, {.count = 8, .speed = 3, .ticks = 16, .colour = guardian_red});
        default: {
            if (end.struck.kind == StruckKind::floor && ground_at(moment.scene, end.point) == ZoneKind::Water)
                return add_splash({.at = moment.at(end.point),
                                   .up = in_picture(moment.scene.frame, end.point, moment.up_at(end.point)),
                                   .seed = moment.tick,
                                   .age = moment.age,
                                   .force = 2},
                                  moment.glows);
            // Just in front of the surface, which would hide half of it.
            const Vec3 before = end.point + back * 0.07f;
            glint(before, 0.34f, spark_orange);
            if (left > 0 && moment.scene.quality.full_effects)
                moment.glows.flares.push_back(
                    {moment.at(before + back * 0.2f), engine::normalized(fire), 5e4f * left, 4});
            cloud(moment, before, 3, 0.3f, 30);
            return sparks(
                moment, before,
                {.count = 12, .speed = 5, .ticks = 22, .colour = spark_orange, .thick = 0.016f, .towards = back});
        }
    }
}

void show_bullets(const Scene& scene, const Muzzles& muzzles, Glows& glows) {
    constexpr float joins = 9;  // metres after which a bullet is drawn where it really is
    const bool map = shows_map(scene);
    for (const Bullet& bullet : scene.sim.bullets) {
        if (map && bullet.shooter != scene.player) continue;
        const float back = bullet.speed * scene.frame.gap / 60, flown = std::max(bullet.flown - back, 0.0f);
        const float tail = bullet.speed * tail_ticks / 60;
        Vec3 head = in_picture(scene.frame, bullet.position - bullet.direction * back);
        const Vec3 way = in_picture(scene.frame, bullet.position, bullet.direction);
        Vec3 foot = head - way * std::min(flown, tail);
        // In the match it starts at the eyes; in the picture, at the muzzle.
        if (!bullet.bounced && flown < joins + tail && bullet.shooter < muzzles.size() && muzzles[bullet.shooter]) {
            const Vec3 start = head - way * flown, off = muzzles[bullet.shooter]->at - start;
            const float own = length(off) < arm ? 1.0f : 0.0f;
            const auto aside = [&](float along) { return off * (own * std::clamp(1 - along / joins, 0.0f, 1.0f)); };
            foot += aside(flown - std::min(flown, tail));
            head += aside(flown);
        }
        const float near = std::clamp(distance(scene.eye.place.translation, head) / 10, 0.2f, 1.0f);
        const float thick = visible_radius(scene, head, 0.055f * near);
        const Vec3 colour = bullet.hot ? guardian_red : fire;
        glows.spark(head, foot, 4 * thick, colour * 1.5f);
        glows.haze(head, 5 * thick, colour * 0.3f);  // most of what is visible when looking along its path
    }
}

}  // namespace qv_show::effects

#include "qv_show/effects/fight.hpp"

#include <algorithm>
#include <cmath>

#include "engine/scene/components.hpp"
#include "qv_base/hash.hpp"
#include "qv_show/effects/glows.hpp"
#include "qv_show/effects/motes.hpp"
#include "qv_show/effects/powers.hpp"
#include "qv_show/effects/scars.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/game/trace.hpp"
#include "qv_sim/sim/bullets.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

using engine::ecs::View;

constexpr Tick longest = 60;  // ticks that an effect lives
constexpr Vec3 fire{6, 3.4f, 1.1f}, spark{5, 2.6f, 0.7f}, beam_blue{1.2f, 3, 7}, guardian_red{7, 0.9f, 0.5f};
constexpr Vec3 shield_blue{0.12f, 0.4f, 0.8f}, heal_green{0.5f, 3, 0.8f}, respawn_white{1.6f, 1.8f, 2.4f},
    tile_violet{1.5f, 0.8f, 3};

struct Recent {
    std::vector<Happened> all;
};

// A number from 0 to 1 that belongs to one spark of one event for good.
float drawn(Tick tick, std::size_t event, std::size_t spark_number) {
    const std::uint64_t mixed = qv_base::mix64(tick * 0x9E3779B97F4A7C15u + event * 131 + spark_number);
    return static_cast<float>(mixed >> 40) / 16777216.0f;
}

struct Moment {
    const Scene& scene;
    Glows& glows;
    Tick tick = 0;
    std::size_t number = 0;  // of the event in its list
    float age = 0;           // ticks

    Vec3 at(Vec3 point) const { return in_picture(scene.frame, point); }
    float left(float ticks) const { return std::clamp(1 - age / ticks, 0.0f, 1.0f); }
    Vec3 direction(std::size_t spark_number) const {
        const float z = 2 * drawn(tick, number, 2 * spark_number) - 1;
        const float angle = 2 * engine::pi * drawn(tick, number, 2 * spark_number + 1);
        const float flat = std::sqrt(1 - z * z);
        return {flat * std::cos(angle), flat * std::sin(angle), z};
    }
};

// Sparks fly off, slow down and sink to the floor.
void sparks(const Moment& moment, Vec3 point, std::size_t count, float speed, float ticks, Vec3 colour) {
    const float left = moment.left(ticks);
    if (left <= 0) return;
    const Vec3 up = qv_sim::geom::up_at(moment.scene.frame.shape, point);
    const float seconds = moment.age / 60;
    for (std::size_t i = 0; i < count; ++i) {
        Vec3 way = moment.direction(i) * (speed * (0.4f + 0.6f * drawn(moment.tick, moment.number, 100 + i)));
        if (dot(way, up) < 0) way += up * (-1.6f * dot(way, up));
        const Vec3 now = point + way * seconds - up * (5 * seconds * seconds);
        const Vec3 heading = way - up * (10 * seconds);
        moment.glows.bar(moment.at(now), moment.at(now - heading * 0.018f), 0.012f, colour * left);
    }
}

void blast(const Moment& moment, Vec3 point) {
    const Vec3 at = moment.at(point);
    const float radius = moment.scene.sim.config->weapons.grenade.radius;
    const float grown = 1 - std::exp(-moment.age / 4);
    const float left = moment.left(16);
    if (left > 0) {
        const Vec3 above =
            at + in_picture(moment.scene.frame, point, qv_sim::geom::up_at(moment.scene.frame.shape, point));
        moment.glows.haze(above, radius * grown, fire * (1.5f * left * left));
        moment.glows.haze(above, radius * 0.5f * grown, Vec3{9, 7, 4} * (2 * left * left * left));
        moment.glows.ball(at, radius * 0.25f * grown, fire * (left * left));
        moment.glows.ring(at, qv_sim::geom::up_at(moment.scene.frame.shape, point), radius * grown,
                          fire * (0.4f * left));
    }
    sparks(moment, point, 28, 9, 45, spark);
}

// Where a weapon ends, about.
Vec3 muzzle(const Body& body, const Fighter& fighter) {
    const Vec3 side = engine::normalized(cross(body.facing, body.up));
    const float height = fighter.crouched ? 0.85f : 1.42f;
    return body.feet + body.up * height + side * 0.2f +
           body.facing * (fighter.in_hand == qv_sim::config::Weapon::Pistol ? 0.6f : 0.95f);
}

void flash(const Moment& moment, const Shot& shot) {
    const float left = moment.left(4);
    if (left <= 0 || moment.scene.opacity[shot.fighter] <= 0) return;
    const bool own_eyes = shot.fighter == moment.scene.viewed && moment.scene.eye.near > 0.6f;
    const Vec3 at = own_eyes
                        ? moment.scene.eye.place.translation +
                              engine::rotate(moment.scene.eye.place.rotation, {0.07f, -0.06f, -0.45f})
                        : muzzle(moment.scene.frame.fighters[shot.fighter], moment.scene.sim.fighters[shot.fighter]);
    const float size = own_eyes ? 0.05f : 0.2f;
    const Vec3 ahead = own_eyes ? engine::rotate(moment.scene.eye.place.rotation, {0, 0, -1})
                                : moment.scene.frame.fighters[shot.fighter].facing;
    moment.glows.ball(at, size * 0.3f, fire * left);
    moment.glows.haze(at, size * 2, fire * (0.6f * left));
    // A tongue ahead, and smaller ones to all sides.
    moment.glows.bar(at, at + ahead * (size * 1.8f), size * 0.12f, fire * left);
    for (std::size_t i = 0; i < 5; ++i) {
        Vec3 way = moment.direction(i);
        way = engine::normalized(way - ahead * (0.8f * dot(way, ahead)));
        moment.glows.bar(at, at + way * (size * (0.5f + 0.6f * drawn(moment.tick, moment.number, 50 + i))),
                         size * 0.07f, fire * (0.8f * left));
    }
}

// An ultimate begins in the light of its fighter's home.
void burst(const Moment& moment, FighterId fighter) {
    const float left = moment.left(40);
    if (left <= 0 || moment.scene.opacity[fighter] <= 0) return;
    const Body& body = moment.scene.frame.fighters[fighter];
    const Vec3 light = home_light(moment.scene, fighter) * (4 * left * left);
    const float grown = 1 - left * left;
    moment.glows.ring(body.feet + body.up * 0.1f, body.up, 0.5f + 4 * grown, light);
    moment.glows.haze(body.feet + body.up * 1.3f, 0.8f + 0.5f * grown, light);
}

void mend(const Moment& moment, const Healed& healed) {
    const float left = moment.left(36);
    const bool seen = healed.source == HealSource::medkit || healed.source == HealSource::drain;
    if (!seen || left <= 0 || moment.scene.opacity[healed.fighter] <= 0) return;
    const Body& body = moment.scene.frame.fighters[healed.fighter];
    for (std::size_t i = 0; i < 10; ++i)
        moment.glows.haze(body.feet + body.up * (0.3f + 1.6f * (1 - left)) + moment.direction(i) * 0.5f, 0.12f,
                          heal_green * (2 * left));
}

// The way of a blade through the air, brightest where it is now.
void slash(const Moment& moment, FighterId fighter) {
    constexpr float ticks = 9;
    constexpr int steps = 12;
    const bool own_eyes = fighter == moment.scene.viewed && moment.scene.eye.near > 0.6f;
    if (moment.age >= ticks || moment.scene.opacity[fighter] <= 0 || own_eyes) return;
    const Body& body = moment.scene.frame.fighters[fighter];
    const Vec3 side = engine::normalized(cross(body.facing, body.up)), ahead = cross(body.up, side);
    const auto at = [&](float share) {
        const float angle = (0.5f - share) * 2.1f;
        return body.feet + body.up * (1.35f - 0.4f * share) + (ahead * std::cos(angle) + side * std::sin(angle)) * 1.3f;
    };
    const float now = std::min(moment.age / (0.6f * ticks), 1.0f);
    for (int i = 0; i < steps; ++i) {
        const float from = now * static_cast<float>(i) / steps, to = now * static_cast<float>(i + 1) / steps;
        moment.glows.bar(at(from), at(to), 0.03f, beam_blue * (0.7f * moment.left(ticks) * to));
    }
}

void ripple(const Moment& moment, Vec3 point, Vec3 colour) {
    const float left = moment.left(24);
    if (left <= 0) return;
    const Vec3 up = qv_sim::geom::up_at(moment.scene.frame.shape, point);
    const Vec3 above = in_picture(moment.scene.frame, point, up);
    moment.glows.haze(moment.at(point + up), 1.3f, colour * left);
    for (const float height : {0.1f, 0.9f, 1.7f})
        moment.glows.hoop(moment.at(point + up * height), above, 0.3f + 0.9f * (1 - left), colour * left);
}

void show(const Moment& moment, const Event& event) {
    if (const auto* shot = std::get_if<Shot>(&event)) flash(moment, *shot);
    if (const auto* end = std::get_if<BulletEnd>(&event)) {
        if (const float left = moment.left(6); left > 0) moment.glows.haze(moment.at(end->point), 0.25f, spark * left);
        sparks(moment, end->point, 6, 3.5f, 18, spark);
    }
    if (const auto* ray = std::get_if<Beam>(&event)) {
        const float left = moment.left(22);
        const bool bent = ray->bounced != 0;
        moment.glows.bar(moment.at(ray->from), moment.at(bent ? ray->corner : ray->to), 0.035f * left,
                         beam_blue * left);
        if (bent) moment.glows.bar(moment.at(ray->corner), moment.at(ray->to), 0.035f * left, beam_blue * left);
        sparks(moment, ray->to, 12, 4, 22, beam_blue);
    }
    if (const auto* ray = std::get_if<GuardianBeam>(&event)) {
        const float left = moment.left(14);
        moment.glows.bar(moment.at(ray->from), moment.at(ray->to), 0.08f * left, guardian_red * left);
        sparks(moment, ray->to, 16, 5, 25, guardian_red);
    }
    if (const auto* shot = std::get_if<HelperShot>(&event))
        moment.glows.bar(moment.at(shot->from), moment.at(shot->to), 0.015f, fire * moment.left(6));
    if (const auto* end = std::get_if<GrenadeExploded>(&event)) blast(moment, end->point);
    if (const auto* stop = std::get_if<ShieldStopped>(&event)) sparks(moment, stop->point, 8, 3, 16, shield_blue * 8);
    if (const auto* wall = std::get_if<Ricochet>(&event)) sparks(moment, wall->point, 8, 4, 16, beam_blue);
    if (const auto* start = std::get_if<UltimateStarted>(&event)) burst(moment, start->fighter);
    if (const auto* healed = std::get_if<Healed>(&event)) mend(moment, *healed);
    if (const auto* swing = std::get_if<Swing>(&event)) slash(moment, swing->fighter);
    if (const auto* jump = std::get_if<Jumped>(&event))
        for (const Vec3 end : {jump->from, jump->to}) ripple(moment, end, tile_violet);
    if (const auto* passed = std::get_if<WallPassed>(&event))
        for (const Vec3 end : {passed->from, passed->to}) ripple(moment, end, respawn_white);
    if (const auto* come = std::get_if<Respawned>(&event)) {
        const Body& body = moment.scene.frame.fighters[come->fighter];
        const float left = moment.left(40);
        if (left > 0 && moment.scene.opacity[come->fighter] > 0)
            moment.glows.ring(body.feet + body.up * (1.9f * (1 - left)), body.up, 0.55f, respawn_white * left);
    }
}

// A streak behind each bullet, as long as it flies in a part of a tick.
void show_bullets(const Scene& scene, Glows& glows) {
    for (const Bullet& bullet : scene.sim.bullets) {
        const float back = bullet.speed * scene.frame.gap / 60;
        const Vec3 head = bullet.position - bullet.direction * back;
        const float tail = std::min(std::max(bullet.flown - back, 0.1f), 1.6f);
        glows.bar(in_picture(scene.frame, head), in_picture(scene.frame, head - bullet.direction * tail), 0.014f,
                  bullet.hot ? guardian_red : fire);
    }
}

// The pane of light that some hold before them.
void show_shields(const Scene& scene, Glows& glows) {
    const auto& config = scene.sim.config->fighter.shield;
    for (const Fighter& fighter : scene.sim.fighters) {
        if (fighter.shield.phase == ShieldPhase::closed || !fighter.is_standing()) continue;
        const Body& body = scene.frame.fighters[fighter.number];
        const float opacity = scene.opacity[fighter.number];
        if (opacity <= 0) continue;
        const auto whole = static_cast<float>(fighter.shield.phase == ShieldPhase::closing ? config.close_time.count
                                                                                           : config.open_time.count);
        const float left = whole > 0 ? static_cast<float>(fighter.shield.left) / whole : 0;
        const float open = fighter.shield.phase == ShieldPhase::open      ? 1
                           : fighter.shield.phase == ShieldPhase::opening ? 1 - left
                                                                          : left;
        const Vec3 facing =
            engine::normalized(in_picture(scene.frame, fighter.motion.position, qv_sim::game::shield_facing(fighter)));
        const Vec3 middle = body.feet + body.up * (config.height / 2) + facing * config.distance;
        engine::Transform place = engine::looking_at(middle, middle + facing, body.up);
        place.scale = {config.width / 2 * open, config.height / 2 * open, 0.01f};
        glows.all.push_back({Shape::bar, place, shield_blue * opacity});
    }
}

}  // namespace

void show_fight(const View& view, const Scene& scene) {
    auto found = view.write<Recent>(scene.root);
    std::vector<Happened> first;
    std::vector<Happened>& recent = found ? found->unmarked().all : first;
    for (const Happened& happened : scene.events)
        if (happened.tick + longest > scene.frame.tick) recent.push_back(happened);
    std::erase_if(recent, [&](const Happened& happened) { return happened.tick + longest <= scene.frame.tick; });

    Glows glows;
    add_motes(scene, glows);
    add_powers(scene, glows);
    add_scars(view, scene, glows);
    for (std::size_t i = 0; i < recent.size(); ++i) {
        const float age = static_cast<float>(scene.frame.tick) - scene.frame.gap - static_cast<float>(recent[i].tick);
        show({scene, glows, recent[i].tick, i, std::max(age, 0.0f)}, recent[i].event);
    }
    show_bullets(scene, glows);
    show_shields(scene, glows);
    draw(view, scene, glows);
    if (!found) view.put(scene.root, Recent{std::move(first)});
}

}  // namespace qv_show::effects

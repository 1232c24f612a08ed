#include "qv_show/effects/harm.hpp"

#include <algorithm>
#include <cmath>

#include "qv_show/effects/powers.hpp"
#include "qv_show/fighters/held.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

using engine::pi;
using qv_sim::config::Weapon;

constexpr Vec3 amber{3.4f, 1.7f, 0.35f}, steel{2.4f, 2.4f, 2.8f}, violet{0.75f, 0.3f, 1.7f};
constexpr Vec3 pale{1.5f, 1.6f, 2.2f};

// Also who has just died of it.
const Body* seen(const Moment& moment, FighterId fighter) {
    const bool shown = moment.scene.opacity[fighter] > 0 && !moment.from_own_eyes(fighter);
    return shown ? &moment.scene.frame.fighters[fighter] : nullptr;
}

// Where the match has the chest of somebody, or another part: sparks fall to its floor.
Vec3 on_body(const Moment& moment, FighterId fighter, float height = 1.25f) {
    const auto& motion = moment.scene.sim.fighters[fighter].motion;
    return motion.position + motion.up * height;
}

// A blade or a stock lands: bullets tell by themselves where they end.
void struck(Moment moment, const Damaged& harm) {
    constexpr float comes = 3;  // ticks that the blade is on its way in the picture
    const bool blade = harm.cause.kind == CauseKind::weapon && harm.cause.weapon == Weapon::Sword;
    const bool blow = harm.cause.kind == CauseKind::strike || harm.cause.kind == CauseKind::ram;
    const Body* body = seen(moment, harm.fighter);
    if (blade) moment.age -= comes;
    if ((!blade && !blow) || body == nullptr || moment.age < 0) return;
    const float left = moment.left(12);
    const Vec3 light =
        blade ? fighters::saber_lights[fighters::saber_light(moment.scene, harm.cause.fighter)] * 2 : steel;
    const Vec3 at = body->feet + body->up * 1.25f;
    if (left > 0) {
        moment.glows.haze(at, 0.5f, light * (0.5f * left * left));
        if (blade) {  // a cut of light across the chest
            const Vec3 side = engine::normalized(cross(body->facing, body->up));
            const Vec3 way = engine::normalized(side + body->up * (moment.drawn(1) - 0.5f)) * 0.55f;
            moment.glows.spike(at - way * (0.3f + left), at + way, 0.035f, light * (2 * left));
            moment.glows.spike(at + way * (0.3f + left), at - way, 0.035f, light * (2 * left));
        }
    }
    sparks(moment, on_body(moment, harm.fighter),
           {.count = 18, .speed = 5, .ticks = 26, .colour = light, .thick = 0.02f});
}

// The skin of a Geode takes one shot and flies off in splinters.
void shatter(const Moment& moment, FighterId fighter) {
    const Body* body = seen(moment, fighter);
    if (body == nullptr) return;
    if (const float left = moment.left(16); left > 0) {
        const Vec3 side = engine::normalized(cross(body->up, body->facing)), ahead = cross(side, body->up);
        for (std::size_t i = 0; i < 26; ++i) {  // crystals that lay on the body and leave it
            const float angle = 2.4f * static_cast<float>(i), high = 0.25f + 0.055f * static_cast<float>(i);
            const Vec3 out = side * std::cos(angle) + ahead * std::sin(angle);
            const Vec3 at = body->feet + body->up * high + out * (0.24f + 0.5f * (1 - left));
            const Vec3 along = engine::normalized(body->up + moment.direction(i) * (0.5f + 2 * (1 - left)));
            const float size = 0.08f + 0.08f * moment.drawn(i);
            moment.glows.spike(at, at + along * size, 0.45f * size, amber * (1.6f * left));
            moment.glows.spike(at, at - along * (0.6f * size), 0.45f * size, amber * (0.8f * left));
        }
        moment.glows.haze(body->feet + body->up * 1.1f, 1.3f, amber * (0.6f * left * left));
    }
    sparks(moment, on_body(moment, fighter), {.count = 20, .speed = 4, .ticks = 30, .colour = amber, .thick = 0.03f});
}

// A copy or an agent was never there, or is no more.
void vanish(const Moment& moment, const HelperGone& gone) {
    const float left = moment.left(30);
    if (left <= 0) return;
    const Vec3 up = moment.up_at(gone.point), light = home_light(moment.scene, gone.owner) * 2;
    const Vec3 at = moment.at(gone.point), above = in_picture(moment.scene.frame, gone.point, up);
    moment.glows.haze(at + above, 0.9f, light * (0.5f * left * left));
    for (std::size_t i = 0; i < 22; ++i) {
        const Vec3 way = moment.direction(i);
        const float high = 0.2f + 1.6f * moment.drawn(60 + i);
        const Vec3 now = at + above * (high + 0.7f * (1 - left)) + way * (0.25f + 0.6f * (1 - left));
        moment.glows.spike(now, now + above * 0.12f, 0.025f, light * left);
    }
}

void wound(const Moment& moment, GuardianId guardian, Vec3 colour) {
    const auto& all = moment.scene.sim.guardians->all;
    const auto found = std::ranges::find(all, guardian, &Guardian::number);
    if (found == all.end()) return;
    const Vec3 chest = found->motion.position + found->motion.up * 1.6f;
    if (const float left = moment.left(8); left > 0) moment.glows.haze(moment.at(chest), 0.8f, colour * left);
    sparks(moment, chest, {.count = 10, .speed = 4, .ticks = 22, .colour = colour, .thick = 0.02f});
}

// What the eraser takes falls in on itself.
void erase(const Moment& moment, Vec3 point) {
    const float left = moment.left(24);
    if (left <= 0) return;
    const Vec3 up = in_picture(moment.scene.frame, point, moment.up_at(point));
    const Vec3 floor = moment.at(point), at = floor + up * 0.35f;  // what it takes lies on the floor
    moment.glows.haze(at, 0.4f, pale * (0.35f * left * left));
    moment.glows.dust(at, 0.45f * left, darkness, left);
    for (std::size_t i = 0; i < 16; ++i) {
        const float away = (0.3f + 0.6f * moment.drawn(60 + i)) * left;
        const Vec3 mote = at + moment.direction(i) * away + up * (0.5f * (1 - left));
        moment.glows.spark(mote, mote + moment.direction(i) * (0.25f * left), 0.02f, pale * (2.5f * left));
    }
}

void take_up(const Moment& moment, FighterId fighter) {
    const Body* body = seen(moment, fighter);
    const float left = moment.left(26);
    if (body == nullptr || left <= 0) return;
    for (const float height : {0.0f, 0.25f, 0.5f})
        moment.glows.hoop(body->feet + body->up * (height + 1.3f * (1 - left)), body->up, 0.5f - 0.2f * (1 - left),
                          pale * (0.8f * left * (1 - height)));
}

}  // namespace

void show_harm(const Moment& moment, const Event& event) {
    if (const auto* harm = std::get_if<Damaged>(&event)) struck(moment, *harm);
    if (const auto* spent = std::get_if<SkinSpent>(&event)) shatter(moment, spent->fighter);
    if (const auto* gone = std::get_if<HelperGone>(&event)) vanish(moment, *gone);
    if (const auto* hit = std::get_if<HelperHit>(&event))
        sparks(moment, hit->point,
               {.count = 12, .speed = 4, .ticks = 20, .colour = home_light(moment.scene, hit->owner) * 2});
    if (const auto* harm = std::get_if<GuardianDamaged>(&event)) wound(moment, harm->guardian, violet * 2.5f);
    if (const auto* effect = std::get_if<AbilityEffect>(&event)) erase(moment, effect->point);
    if (const auto* found = std::get_if<PickedUp>(&event)) take_up(moment, found->fighter);
    if (const auto* bounce = std::get_if<GrenadeBounced>(&event))
        sparks(moment, bounce->point, {.count = 6, .speed = 2, .ticks = 14, .colour = plasma});
}

void collapse(const Moment& moment, const Body& guardian) {
    const float left = moment.left(58), fallen = 1 - left;
    if (left <= 0) return;
    const Vec3 feet = guardian.feet, up = guardian.up, chest = feet + up * 1.4f;
    moment.glows.flares.push_back({chest, engine::normalized(violet), 1.5e6f * left * left, 14});
    if (moment.age < 16)
        for (std::size_t i = 0; i < 18; ++i) {  // first everything rushes in
            const float away = 3 * (1 - moment.age / 16);
            const Vec3 way = moment.direction(i);
            moment.glows.spike(chest + way * away, chest + way * (away + 0.7f), 0.03f, violet * 2);
        }
    const float out = std::max(fallen - 0.25f, 0.0f) / 0.75f;
    if (out <= 0) return;
    moment.glows.haze(chest, 0.6f + 2.2f * out, violet * (2.4f * (1 - out) * (1 - out)));
    for (const float behind : {0.0f, 0.4f, 1.0f})
        if (const float radius = 5 * std::sqrt(out) - behind; radius > 0.2f)
            moment.glows.hoop(feet + up * 0.08f, up, radius, violet * (5 * (1 - out) / (1 + 2 * behind)));
    for (std::size_t i = 0; i < 26; ++i) {
        const Vec3 at =
            feet + moment.direction(i) * (0.5f + 0.9f * out) + up * (0.3f + (1.5f + 2 * moment.drawn(70 + i)) * out);
        moment.glows.spike(at, at + up * (0.15f + 0.3f * (1 - out)), 0.03f, violet * (3 * (1 - out)));
    }
}

}  // namespace qv_show::effects

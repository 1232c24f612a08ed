#include "qv_show/effects/flashes/harm.hpp"

#include <algorithm>
#include <cmath>

#include "qv_show/fighters/body/figure.hpp"
#include "qv_show/fighters/body/held.hpp"
#include "qv_sim/sim/event.hpp"
#include "qv_sim/sim/guardian.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

using qv_sim::config::Weapon;

constexpr Vec3 amber{3.4f, 1.7f, 0.35f}, steel{2.4f, 2.4f, 2.8f}, violet{0.75f, 0.3f, 1.7f};

}  // namespace

void slash(const Moment& moment, FighterId fighter) {
    constexpr float ticks = 14;
    const float left = moment.left(ticks);
    if (left <= 0 || moment.scene.opacity[fighter] <= 0 || moment.is_first_person(fighter)) return;
    const Body& body = moment.scene.frame.fighters[fighter];
    constexpr float begun = 3;  // ticks into the swing when the blow lands
    moment.glows.arc({body.feet, fighters::upright_rotation(body.up, body.facing)}, moment.age + begun,
                     fighters::saber_colours[fighters::saber_colour_index(moment.scene, fighter)] * (5 * left * left));
}

void show_melee_hit(Moment moment, const Damaged& harm) {
    constexpr float comes = 3;  // ticks that the blade takes to arrive in the picture
    const bool blade = harm.cause.kind == CauseKind::weapon && harm.cause.weapon == Weapon::Sword;
    const bool blow = harm.cause.kind == CauseKind::strike || harm.cause.kind == CauseKind::ram;
    const Body* body = moment.seen(harm.fighter);
    if (blade) moment.age -= comes;
    if ((!blade && !blow) || body == nullptr || moment.age < 0) return;
    const float left = moment.left(12);
    const Vec3 light =
        blade ? fighters::saber_colours[fighters::saber_colour_index(moment.scene, harm.cause.fighter)] * 2 : steel;
    const Vec3 at = body->feet + body->up * 1.25f;
    if (left > 0) {
        moment.glows.haze(at, 0.5f, light * (0.5f * left * left));
        if (blade) {  // a cut of light across the chest
            const Vec3 side = engine::normalized(cross(body->facing, body->up));
            const Vec3 way = engine::normalized(side + body->up * (moment.random(1) - 0.5f)) * 0.55f;
            moment.glows.spike(at - way * (0.3f + left), at + way, 0.035f, light * (2 * left));
            moment.glows.spike(at + way * (0.3f + left), at - way, 0.035f, light * (2 * left));
        }
    }
    sparks(moment, moment.on_body(harm.fighter),
           {.count = 18, .speed = 5, .ticks = 26, .colour = light, .thick = 0.02f});
}

void show_skin_break(const Moment& moment, FighterId fighter) {
    const Body* body = moment.seen(fighter);
    if (body == nullptr) return;
    if (const float left = moment.left(16); left > 0) {
        const Vec3 side = engine::normalized(cross(body->up, body->facing)), ahead = cross(side, body->up);
        for (std::size_t i = 0; i < 26; ++i) {  // crystals that lay on the body and leave it
            const float angle = 2.4f * static_cast<float>(i), high = 0.25f + 0.055f * static_cast<float>(i);
            const Vec3 out = side * std::cos(angle) + ahead * std::sin(angle);
            const Vec3 at = body->feet + body->up * high + out * (0.24f + 0.5f * (1 - left));
            const Vec3 along = engine::normalized(body->up + moment.direction(i) * (0.5f + 2 * (1 - left)));
            const float size = 0.08f + 0.08f * moment.random(i);
            moment.glows.spike(at, at + along * size, 0.45f * size, amber * (1.6f * left));
            moment.glows.spike(at, at - along * (0.6f * size), 0.45f * size, amber * (0.8f * left));
        }
        moment.glows.haze(body->feet + body->up * 1.1f, 1.3f, amber * (0.6f * left * left));
    }
    sparks(moment, moment.on_body(fighter), {.count = 20, .speed = 4, .ticks = 30, .colour = amber, .thick = 0.03f});
}

void show_guardian_hit(const Moment& moment, GuardianId guardian) {
    constexpr Vec3 colour = violet * 2.5f;
    const auto& all = moment.scene.sim.guardians->all;
    const auto found = std::ranges::find(all, guardian, &Guardian::number);
    if (found == all.end()) return;
    const Vec3 chest = found->motion.position + found->motion.up * 1.6f;
    if (const float left = moment.left(8); left > 0) moment.glows.haze(moment.at(chest), 0.8f, colour * left);
    sparks(moment, chest, {.count = 10, .speed = 4, .ticks = 22, .colour = colour, .thick = 0.02f});
}

void show_guardian_death(const Moment& moment, const Body& guardian) {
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
            feet + moment.direction(i) * (0.5f + 0.9f * out) + up * (0.3f + (1.5f + 2 * moment.random(70 + i)) * out);
        moment.glows.spike(at, at + up * (0.15f + 0.3f * (1 - out)), 0.03f, violet * (3 * (1 - out)));
    }
}

}  // namespace qv_show::effects

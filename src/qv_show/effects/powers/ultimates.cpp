#include "qv_show/effects/powers/ultimates.hpp"

#include <algorithm>
#include <cmath>

#include "qv_show/fighters/eyes/own_eyes.hpp"
#include "qv_show/share.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

using engine::pi;
using qv_sim::config::Race;

constexpr Vec3 white{1.5f, 1.6f, 1.9f}, ray_green{0.7f, 2.4f, 0.2f}, rose{2.2f, 0.8f, 1.2f}, ghostly{0.5f, 0.9f, 1.5f};

// One fighter whose ultimate is at work.
struct ActiveUltimate {
    const Scene& scene;
    Glows& glows;
    const Fighter& fighter;
    const Body& body;
    float since = 0;  // seconds
    float radius = 0;
    bool is_first_person = false;

    Vec3 chest() const { return body.feet + body.up * 1.25f; }
    // The direction at this angle around the body, at a right angle to up.
    Vec3 aside(float angle) const {
        const Vec3 side = engine::normalized(cross(body.facing, body.up));
        return side * std::cos(angle) + cross(body.up, side) * std::sin(angle);
    }
    float random(std::uint32_t key) const { return random_share(fighter.number.value * 977 + key + 1); }
    // The phase, from 0 to 1, of something that repeats `often` times a second.
    float turn(float often, std::uint32_t key) const {
        const float turns = often * since + random(key);
        return turns - std::floor(turns);
    }
};

// White light: shafts sweep the room, and whoever they hold stands in rings of light.
void shine(const ActiveUltimate& work) {
    work.glows.flares.push_back({work.chest() + work.body.up, {0.85f, 0.92f, 1}, 9e5f, work.radius});
    if (work.is_first_person) {  // waves over the floor show how far it reaches
        for (const float behind : {0.0f, 0.5f}) {
            const float out = std::max(0.6f * work.since - behind, 0.0f), way = out - std::floor(out), left = 1 - way;
            work.glows.hoop(work.body.feet + work.body.up * 0.08f, work.body.up, 0.6f + work.radius * way,
                            white * (0.9f * left * left));
        }
    } else {
        work.glows.haze(work.chest(), 1.1f, white * 0.35f);
        for (std::uint32_t i = 0; i < 14; ++i) {
            const float angle = 2 * pi * (static_cast<float>(i) / 14) + (i % 2 == 0 ? 0.5f : -0.35f) * work.since;
            const float rise = 0.9f * std::sin(1.3f * work.since + 2.4f * static_cast<float>(i));
            const Vec3 way = engine::normalized(work.aside(angle) + work.body.up * rise);
            const Vec3 tip = work.chest() + way * (3 + 4 * work.random(i));
            for (const auto& [thick, bright] : {std::pair{0.01f, 0.5f}, {0.03f, 0.1f}, {0.06f, 0.05f}})  // a soft shaft
                work.glows.spike(work.chest() + way * 0.35f, tip, thick, white * bright);
        }
    }
    for (const Effect& held : work.scene.sim.laid->effects) {
        if (held.kind != EffectKind::rooted || held.source != work.fighter.number || held.fighter == held.source)
            continue;
        const Body& body = work.scene.frame.fighters[held.fighter];
        if (work.scene.opacity[held.fighter] <= 0) continue;
        const float wave = work.turn(1.2f, 90);
        for (const float height : {0.1f, 0.75f, 1.4f})
            work.glows.hoop(body.feet + body.up * height, body.up, 0.52f + 0.04f * std::sin(6 * work.since + height),
                            white * 0.9f);
        work.glows.hoop(body.feet + body.up * (1.9f * (1 - wave)), body.up, 0.55f, white * wave);
    }
}

// An outburst runs through the whole room, wave after wave.
void radiate(const ActiveUltimate& work) {
    work.glows.flares.push_back(
        {work.chest(), {0.45f, 1, 0.15f}, 1.2e6f * (0.7f + 0.3f * std::sin(12 * work.since)), work.radius});
    for (const float behind : {1.0f, 1.5f}) {  // not before the first outburst is over: together they would flash
        const float way = 1.4f * work.since - behind, out = way - std::floor(way), left = 1 - out;
        if (way < 0) continue;
        work.glows.hoop(work.body.feet + work.body.up * 0.08f, work.body.up, 0.6f + work.radius * out,
                        ray_green * (1.5f * left * left * left));
    }
    if (work.is_first_person) return;
    work.glows.haze(work.chest(), 1.3f, ray_green * 0.3f);
    for (std::uint32_t i = 0; i < 24; ++i) {
        const float out = work.turn(1.3f + work.random(100 + i), i), left = 1 - out;
        const Vec3 way = engine::normalized(work.aside(2 * pi * work.random(40 + i)) +
                                            work.body.up * (1.6f * work.random(70 + i) - 0.4f));
        const Vec3 at = work.chest() + way * (0.4f + 6 * out);
        work.glows.spike(at, at - way * (0.3f + 0.5f * out), 0.02f, ray_green * (2 * left));
    }
}

// A black sun with a corona above the fighter who causes the eclipse.
void darken(const ActiveUltimate& work) {
    if (work.is_first_person) return;
    const float comes = std::min(1.5f * work.since, 1.0f);
    const Vec3 sun = work.body.feet + work.body.up * (2.65f + 0.04f * std::sin(2 * work.since));
    const Vec3 towards = engine::normalized(work.scene.eye.place.translation - sun);
    for (std::uint32_t i = 0; i < 36; ++i) {  // its corona
        const float angle = 2 * pi * (static_cast<float>(i) + 0.7f * work.random(i)) / 36 + 0.12f * work.since;
        const Vec3 side = engine::normalized(cross(towards, work.body.up));
        const Vec3 way = side * std::cos(angle) + cross(side, towards) * std::sin(angle);
        const float long_ray = work.random(50 + i), flicker = 0.8f + 0.2f * std::sin(5 * work.since + 9 * long_ray);
        const float tip = 0.4f + (0.12f + 0.55f * long_ray * long_ray) * flicker;
        work.glows.spike(sun + way * (0.27f * comes), sun + way * (tip * comes), 0.028f, rose * 0.9f);
    }
    for (int i = 0; i < 3; ++i) work.glows.dust(sun + towards * 0.05f, 0.42f * comes, darkness, 1);
    work.glows.hoop(sun + towards * 0.06f, towards, 0.29f * comes, rose * 2);
}

// A spirit leaves a little of itself wherever it goes.
void haunt(const ActiveUltimate& work) {
    if (work.is_first_person) return;
    for (std::uint32_t i = 0; i < 10; ++i) {
        const float up = work.turn(0.6f, i);
        const Vec3 at = work.body.feet + work.body.up * (0.2f + 1.7f * up) +
                        work.aside(2 * pi * work.random(20 + i) + 2 * up) * (0.4f + 0.15f * up);
        work.glows.spike(at, at + work.body.up * 0.22f, 0.02f, ghostly * std::sin(pi * up));
    }
}

void (*look_of(Race race))(const ActiveUltimate&) {
    switch (race) {
        case Race::Selenites: return shine;
        case Race::Isotopes: return radiate;
        case Race::Cult: return darken;
        case Race::Reptilians: return haunt;
        default: return nullptr;
    }
}

// The same for every race: rings in the light of its home rise from the floor.
void mark(const ActiveUltimate& work) {
    const Vec3 light = home_light(work.scene, work.fighter.number) * 2, up = work.body.up;
    const float wave = 0.8f * work.since - std::floor(0.8f * work.since);
    work.glows.hoop(work.body.feet + up * 0.06f, up, 0.75f, light);
    const float top = work.is_first_person ? 0.8f : 1.9f;  // stays below the eyes in first person
    work.glows.hoop(work.body.feet + up * (top * wave), up, 0.7f - 0.2f * wave, light * (1 - wave));
}

}  // namespace

void show_ultimate_start(const Moment& moment, FighterId fighter) {
    const float left = moment.left(45);
    if (left <= 0 || moment.scene.opacity[fighter] <= 0) return;
    const Body& body = moment.scene.frame.fighters[fighter];
    const Vec3 light = home_light(moment.scene, fighter);
    const float grown = 1 - left * left * left;
    for (const float behind : {0.0f, 0.4f, 1.0f}) {  // a wave over the floor, and what follows it
        const float radius = 0.4f + 6 * grown - behind;
        if (radius > 0.4f)
            moment.glows.hoop(body.feet + body.up * 0.07f, body.up, radius,
                              light * (5 * left * left / (1 + 3 * behind)));
    }
    moment.glows.flares.push_back({body.feet + body.up * 1.4f, engine::normalized(light), 2e6f * left * left, 12});
    if (moment.is_first_person(fighter)) return;
    moment.glows.haze(body.feet + body.up * 1.2f, 2, light * (0.7f * left * left));
    const Vec3 side = engine::normalized(cross(body.facing, body.up)), ahead = cross(body.up, side);
    for (std::size_t i = 0; i < 20; ++i) {  // light shoots up round the body
        const float angle = 2 * pi * static_cast<float>(i) / 20, out = 0.55f + 0.25f * moment.random(i);
        const Vec3 foot = body.feet + (side * std::cos(angle) + ahead * std::sin(angle)) * out;
        const float up = (1.2f + 2.4f * moment.random(30 + i)) * grown;
        moment.glows.spike(foot + body.up * up, foot + body.up * (up * (1 - left)), 0.03f, light * (4 * left));
    }
}

void add_ultimates(const Scene& scene, Glows& glows, Lasting& lasting) {
    const float now = std::max(scene.frame.now(), 0.0f);
    for (const Fighter& fighter : scene.sim.fighters) {
        if (fighter.ultimate.until <= scene.sim.tick || !fighter.is_standing() || scene.opacity[fighter.number] <= 0)
            continue;
        const auto& rules = scene.sim.config->races.race(fighter.race).ultimate;
        const float whole = static_cast<float>(rules.time.count),
                    left = static_cast<float>(fighter.ultimate.until) - now;
        const ActiveUltimate work{.scene = scene,
                                  .glows = glows,
                                  .fighter = fighter,
                                  .body = scene.frame.fighters[fighter.number],
                                  .since = std::clamp(whole - left, 0.0f, whole) / 60,
                                  .radius = rules.radius,
                                  .is_first_person = fighters::is_in_first_person(scene, fighter.number)};
        lasting.keep(scene, glows, fighter.number, LastingState::ultimate, [&] {
            mark(work);
            if (const auto look = look_of(fighter.race)) look(work);
        });
    }
}

}  // namespace qv_show::effects

#include "qv_show/effects/powers/bodies.hpp"

#include <algorithm>
#include <cmath>

#include "qv_base/hash.hpp"
#include "qv_show/effects/flashes/splashes.hpp"
#include "qv_show/effects/grenades.hpp"
#include "qv_show/fighters/body/figure.hpp"
#include "qv_show/fighters/eyes/own_eyes.hpp"
#include "qv_show/share.hpp"
#include "qv_show/underfoot.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/layouts.hpp"
#include "qv_sim/game/hands.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

using engine::pi;
using qv_sim::config::ZoneKind;

constexpr float reach = 35, wounded = 0.7f;  // metres to the eye; the share of health below which wounds show
constexpr Vec3 foam{0.5f, 0.9f, 1.2f}, ember{5, 1.6f, 0.3f}, smoke{0.11f, 0.045f, 0.02f};

// The air round one body: up along it, and out to all sides.
struct Round {
    const Scene& scene;
    Glows& glows;
    const Fighter& fighter;
    const Body& body;
    float seconds = 0;

    float random(std::uint32_t key) const {
        return random_share((fighter.number.value + 1) * qv_base::splitmix_step + key);
    }
    // The phase, from 0 to 1, of something that repeats `often` times a second.
    float turn(float often, std::uint32_t key) const {
        const float turns = often * seconds + random(key);
        return turns - std::floor(turns);
    }
    Vec3 at(float angle, float out, float up) const {
        const Vec3 side = engine::normalized(cross(body.facing, body.up)), ahead = cross(body.up, side);
        return body.feet + body.up * up + (side * std::cos(angle) + ahead * std::sin(angle)) * out;
    }
};

// For traces that a fighter leaves behind every `every` ticks: calls `show(number, age, point)` for each that is
// younger than `lives` ticks, with the point of the match where it was left.
template <class Show>
void trail(const Round& round, float every, float lives, const Show& show) {
    const float now = 60 * round.seconds + every * round.random(0), last = std::floor(now / every);
    for (float number = last; number >= 0 && now - number * every < lives; --number) {
        const float age = now - number * every;
        show(static_cast<std::uint32_t>(number), age,
             round.fighter.motion.position - round.fighter.motion.velocity * ((age + round.scene.frame.gap) / 60));
    }
}

void wade(const Round& round) {
    if (qv_sim::game::is_diving(round.fighter)) {
        for (std::uint32_t i = 0; i < 12; ++i) {
            const float way = round.turn(0.8f + 0.5f * round.random(40 + i), i);
            round.glows.hoop(round.at(6.3f * round.random(20 + i), 0.35f * round.random(60 + i), 0.1f + 0.5f * way),
                             engine::normalized(round.scene.eye.place.translation - round.body.feet),
                             0.025f + 0.05f * way, foam * (1.2f * std::min(4 * (1 - way), 1.0f)));
        }
        return;
    }
    constexpr float slow = 0.5f, step = 11, falls = 35, sway = 45;  // metres a second; ticks
    if (length(round.fighter.motion.velocity) < slow) {
        const float way = round.turn(60 / sway, 0);
        return round.glows.hoop(round.at(0, 0, fighters::metres_under_water(round.scene, round.fighter)), round.body.up,
                                0.35f + 0.6f * way, foam * (0.2f * (1 - way)));
    }
    trail(round, step, falls, [&](std::uint32_t number, float age, Vec3 point) {
        if (ground_at(round.scene, point) != ZoneKind::Water) return;
        const Vec3 foot = round.at(0, number % 2 == 0 ? 0.15f : -0.15f, 0) - round.body.feet;
        add_splash({.at = in_picture(round.scene.frame, point) + foot,
                    .up = round.body.up,
                    .seed = number * 64 + round.fighter.number.value,
                    .age = age},
                   round.glows);
    });
}

void burn(const Round& round) {
    for (std::uint32_t i = 0; i < 12; ++i) {
        const float angle = 6.3f * static_cast<float>(i) / 12 + 1.6f * round.seconds;
        const float way = round.turn(0.7f, i);
        round.glows.haze(round.at(angle, 0.5f, 0.1f + 1.1f * way), 0.045f, ember * (1 - way));
    }
    for (const float height : {0.08f, 0.4f})
        round.glows.hoop(round.at(0, 0, height), round.body.up, 0.5f, ember * (0.25f * (1 - height)));
    if (fighters::is_in_first_person(round.scene, round.fighter.number)) return;
    constexpr float often = 15, lives = 60;  // ticks
    trail(round, often, lives, [&](std::uint32_t number, float age, Vec3 point) {
        const float way = age / lives, angle = 6.3f * round.random(100 + number);
        const Vec3 aside = round.at(angle, 0.2f, 0.6f + 1.4f * way) - round.body.feet;
        round.glows.dust(in_picture(round.scene.frame, point) + aside, 0.4f + 0.5f * way, smoke,
                         0.8f * (1 - way) * std::min(5 * way, 1.0f));
    });
}

// A wounded fighter loses light.
void bleed(const Round& round, float health) {
    const Vec3 light = home_light(round.scene, round.fighter.number);
    const float hurt = 1 - health / wounded;
    for (std::uint32_t i = 0; i < 6; ++i) {
        const float way = round.turn(0.9f + 0.4f * round.random(50 + i), i);
        const Vec3 from = round.at(6.3f * round.random(20 + i), 0.26f + 0.1f * way, 1.25f - 1.2f * way * way);
        round.glows.spike(from, from + round.body.up * (0.05f + 0.1f * way), 0.012f,
                          (light * 2.5f + Vec3{0.6f, 0.6f, 0.6f}) * (hurt * (1 - way)));
    }
}

// The small Cube in a fighter's hands shines on him: the colours of all its faces together are white.
void shine(const Round& round) {
    round.glows.flares.push_back({round.at(pi / 2, 0.75f, 1.35f), {0.9f, 0.95f, 1}, 4e4f, 4});
}

void add_link(const Scene& scene, const Link& link, const fighters::HandPoints* hands, float seconds, Glows& glows) {
    if (scene.opacity[link.owner] <= 0 || !scene.sim.fighters[link.target].is_alive()) return;
    if (scene.opacity[link.target] <= 0 && scene.viewed != link.owner) return;
    const Body &owner = scene.frame.fighters[link.owner], &target = scene.frame.fighters[link.target];
    const bool held = hands != nullptr && hands->all[link.owner];
    const Vec3 from = held ? hands->all[link.owner]->at : owner.feet + owner.up * 1.3f;
    const Vec3 to = target.feet + target.up * 1.3f, way = to - from;
    const float whole = length(way);
    const Vec3 light = home_light(scene, link.owner);
    // Dashes run to the fighter towards whom the bullets turn.
    const int dashes = std::clamp(static_cast<int>(whole / 0.9f), 1, 40);
    const float moved = 2.2f * seconds - std::floor(2.2f * seconds);
    for (int i = 0; i < dashes; ++i) {
        const float start = (static_cast<float>(i) + moved) / static_cast<float>(dashes);
        if (start >= 1) continue;
        const float end = std::min(start + 0.45f / static_cast<float>(dashes), 1.0f);
        glows.spike(from + way * end, from + way * start, 0.018f, light * 2);
    }
    const Vec3 towards = engine::normalized(scene.eye.place.translation - to);
    for (const float size : {0.45f, 0.6f}) glows.hoop(to, towards, size + 0.05f * std::sin(6 * seconds), light * 1.6f);
}

}  // namespace

void add_body_effects(const Scene& scene, const fighters::HandPoints* hands, Glows& glows, Lasting& lasting) {
    const float seconds = std::max(scene.frame.seconds(), 0.0f);
    for (const Link& link : scene.sim.laid->links)
        lasting.keep(scene, glows, link.owner, LastingState::link,
                     [&] { add_link(scene, link, hands, seconds, glows); });
    for (const Fighter& fighter : scene.sim.fighters) {
        const Body& body = scene.frame.fighters[fighter.number];
        if (!fighter.is_standing() || scene.opacity[fighter.number] <= 0) continue;
        if (distance(body.feet, scene.eye.place.translation) > reach) continue;
        const Round round{scene, glows, fighter, body, seconds};
        if (fighter.hand.is_live() && hands != nullptr)
            add_live_grenade(scene, *hands, fighter.number, 1 - round.turn(2, 0), glows);
        if (hands != nullptr && hands->cube_holder == fighter.number) shine(round);
        if (!scene.quality.full_effects) continue;
        if (fighter.zone == ZoneKind::Water && metres_into_water(scene, fighter.motion.position) > 0)
            lasting.keep(scene, glows, fighter.number, LastingState::water, [&] { wade(round); });
        if (fighter.zone == ZoneKind::Lava)
            lasting.keep(scene, glows, fighter.number, LastingState::lava, [&] { burn(round); });
        const float health = static_cast<float>(fighter.health) / static_cast<float>(std::max(fighter.full_health, 1));
        if (health < wounded && !fighters::is_in_first_person(scene, fighter.number)) bleed(round, health);
    }
}

}  // namespace qv_show::effects

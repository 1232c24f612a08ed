#include "qv_show/effects/powers/powers.hpp"

#include <algorithm>
#include <cmath>

#include "qv_show/biomes.hpp"
#include "qv_show/fighters/eyes/own_eyes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/laid.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

using engine::pi;
using qv_sim::config::Ability;

constexpr Vec3 heal_green{0.3f, 2.2f, 0.6f}, scan_blue{0.45f, 1.3f, 3.2f};
constexpr Vec3 tangle_violet{1.6f, 0.6f, 3.4f}, mirror_gold{2.4f, 1.7f, 0.7f};
constexpr Vec3 charge_red{4, 1.1f, 0.4f}, ember{5, 1.6f, 0.3f}, ray_green{0.7f, 2.4f, 0.2f};
constexpr float over_floor = 0.06f;

struct Powers {
    const Scene& scene;
    Glows& glows;
    Lasting& lasting;
    float time = 0;  // ticks

    const Sim& sim() const { return scene.sim; }
    float seconds() const { return time / 60; }
    float turn(float pace) const { return pace * seconds() - std::floor(pace * seconds()); }
    float since(Tick tick) const { return std::max(time - static_cast<float>(tick), 0.0f); }
    void keep(FighterId fighter, LastingState kind, auto&& add) const {
        lasting.keep(scene, glows, fighter, kind, add);
    }
};

Vec3 chest(const Body& body) { return body.feet + body.up * 1.2f; }

// Sparks that rise round a body, as long as it is in some state.
void add_rising_sparks(const Powers& powers, const Body& body, int count, float radius, Vec3 colour) {
    const Vec3 side = engine::normalized(cross(body.facing, body.up)), ahead = cross(body.up, side);
    const Scene& scene = powers.scene;
    const bool own = &body == &scene.frame.fighters[scene.viewed] && fighters::is_in_first_person(scene, scene.viewed);
    for (int i = 0; i < count; ++i) {
        const float share = powers.turn(0.7f) + static_cast<float>(i) / static_cast<float>(count);
        const float up = share - std::floor(share), angle = 2.4f * static_cast<float>(i) + 1.5f * up;
        const Vec3 out = side * std::cos(angle) + ahead * std::sin(angle);
        const Vec3 at = body.feet + body.up * (0.1f + 1.8f * up) + out * radius;
        glimmer(powers.glows, at, body.up, own, colour * std::sin(pi * up));
    }
}

// A trembling thread from one point to another, thinner near the eye, where it may begin.
void thread(const Powers& powers, Vec3 from, Vec3 to, Vec3 up, Vec3 colour) {
    constexpr int steps = 24;
    const Vec3 way = to - from;
    const Vec3 side = engine::normalized(cross(way, up));
    const float swing = std::min(0.02f * length(way), 0.12f);
    Vec3 last = from;
    for (int i = 1; i <= steps; ++i) {
        const float share = static_cast<float>(i) / steps;
        const float wave = std::sin(9 * share + 5 * powers.seconds()) +  //
                           0.4f * std::sin(17 * share - 9 * powers.seconds());
        const Vec3 next = from + way * share + side * (swing * std::sin(pi * share) * wave);
        const float near = std::min(distance(powers.scene.eye.place.translation, next) / 4, 1.0f);
        powers.glows.bar(last, next, visible_radius(powers.scene, next, 0.024f * near), colour);
        last = next;
    }
}

// ---- Abilities

void show_ability(const Powers& powers, const Fighter& fighter, const Body& body) {
    const auto& rules = powers.sim().config->fighter;
    const Vec3 floor = body.feet + body.up * over_floor;
    if (fighter.ability == Ability::Heal && fighter.held.on)
        powers.keep(fighter.number, LastingState::healing, [&] {
            powers.glows.hoop(floor, body.up, rules.heal.radius, heal_green * 0.7f);
            const float wave = powers.turn(0.6f);
            powers.glows.hoop(floor, body.up, rules.heal.radius * wave, heal_green * (0.8f * (1 - wave)));
            add_rising_sparks(powers, body, 8, 0.6f, heal_green * 2);
        });
    if (fighter.ability != Ability::Scan || fighter.held.end <= powers.sim().tick) return;
    powers.keep(fighter.number, LastingState::scan, [&] {
        const float since = powers.since(fighter.held.end - std::min(fighter.held.end, Tick{rules.scan.time.count}));
        const float left = 1 - std::min(since / 45, 1.0f), out = 12 * (1 - left);
        for (const float behind : {0.0f, 0.5f, 1.2f})  // a wave over the floor, and what follows it
            if (left > 0 && out > behind)
                powers.glows.hoop(floor, body.up, out - behind, scan_blue * (1.5f * left / (1 + 2 * behind)));
        powers.glows.hoop(floor, body.up, 0.6f + 0.1f * std::sin(4 * powers.seconds()), scan_blue * 0.6f);
    });
}

// ---- Ultimates

void show_charges(const Powers& powers) {
    for (const Charge& charge : powers.sim().laid->charges) {
        const Body& body = powers.scene.frame.fighters[charge.owner];
        // In first person it would hide where the player runs.
        if (powers.scene.opacity[charge.owner] <= 0 || fighters::is_in_first_person(powers.scene, charge.owner))
            continue;
        const Vec3 back =
            in_picture(powers.scene.frame, powers.sim().fighters[charge.owner].motion.position, charge.heading) * -1.0f;
        const Vec3 side = engine::normalized(cross(back, body.up));
        powers.keep(charge.owner, LastingState::charge, [&] {
            for (int i = 0; i < 10; ++i) {
                const float angle = 2.4f * static_cast<float>(i) + 9 * powers.seconds();
                const Vec3 from =
                    body.feet + body.up * (0.9f + 0.7f * std::sin(angle)) + side * (0.5f * std::cos(angle));
                powers.glows.spike(from + back * 0.4f, from + back * (1.9f + std::sin(3 * angle)), 0.035f, charge_red);
            }
            powers.glows.haze(chest(body) - back * 0.6f, 0.9f, charge_red * 0.4f);
        });
    }
}

// A thread through the fighters who share their damage.
void show_tangle(const Powers& powers, const Tangle& tangle) {
    const Body* last = powers.scene.opacity[tangle.owner] > 0 ? &powers.scene.frame.fighters[tangle.owner] : nullptr;
    for (const FighterId member : tangle.members) {
        const Body& body = powers.scene.frame.fighters[member];
        if (powers.scene.opacity[member] <= 0 || !powers.sim().fighters[member].is_alive()) continue;
        if (last != nullptr) thread(powers, chest(*last), chest(body), body.up, tangle_violet);
        powers.glows.haze(chest(body), 0.6f, tangle_violet * 0.5f);
        last = &body;
    }
}

void show_state(const Powers& powers, const Fighter& fighter, const Body& body) {
    const Factors& factors = powers.sim().laid->factors[fighter.number];
    if (factors.has(EffectKind::reflects))
        powers.keep(fighter.number, LastingState::mirror, [&] {
            const float wave = 0.8f + 0.2f * std::sin(6 * powers.seconds());
            powers.glows.haze(chest(body), 1.5f, mirror_gold * (0.5f * wave));
            add_rising_sparks(powers, body, 10, 0.45f, mirror_gold * 2);
        });
    if (fighter.hot_until && *fighter.hot_until > powers.sim().tick)
        powers.keep(fighter.number, LastingState::heat, [&] { add_rising_sparks(powers, body, 10, 0.35f, ember); });
    if (powers.sim().biomes->radiation.exposures[fighter.number].left > 0)
        powers.keep(fighter.number, LastingState::radiation,
                    [&] { add_rising_sparks(powers, body, 6, 0.4f, ray_green); });
}

}  // namespace

void add_powers(const Scene& scene, Glows& glows, Lasting& lasting) {
    const Powers powers{scene, glows, lasting, std::max(scene.frame.now(), 0.0f)};
    for (const Fighter& fighter : scene.sim.fighters) {
        if (!fighter.is_standing() || scene.opacity[fighter.number] <= 0) continue;
        const Body& body = scene.frame.fighters[fighter.number];
        show_ability(powers, fighter, body);
        show_state(powers, fighter, body);
    }
    show_charges(powers);
    for (const Tangle& tangle : scene.sim.laid->tangles)
        powers.keep(tangle.owner, LastingState::tangle, [&] { show_tangle(powers, tangle); });
}

}  // namespace qv_show::effects

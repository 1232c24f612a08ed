#include "qv_show/effects/grenades.hpp"

#include <algorithm>
#include <cmath>

#include "engine/scene/components.hpp"
#include "qv_show/fighters/body/clips.hpp"
#include "qv_show/fighters/eyes/own_eyes.hpp"
#include "qv_show/smooth.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/weapons.hpp"
#include "qv_sim/game/grenades.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/grenades.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

using engine::ecs::View;

namespace {

struct ThrowLine {
    Tick tick = 0;
    qv_sim::game::GrenadePath path;
};

// Moves the glow of a grenade in the player's own hand behind it: in front, it would colour the whole glove.
Vec3 behind_hand(const Scene& scene, Vec3 at) { return engine::normalized(at - scene.eye.place.translation) * 0.1f; }

}  // namespace

// The lamp at the end of the grenade's lever blinks twice a second.
void add_live_grenade(const Scene& scene, const fighters::HandPoints& hands, FighterId fighter, float beat,
                      Glows& glows) {
    const auto& hand = hands.all[fighter];
    if (!hand) return;
    const bool own = fighters::is_in_first_person(scene, fighter);
    const float size = own ? 0.35f : 1.0f;
    const std::size_t first = glows.all.size();
    const Vec3 at = hand->at + (hand->ahead * 0.08f - hand->up * 0.04f) * (fighters::held_grenade_scale * size);
    glows.ball(at, (0.013f + 0.013f * beat * beat) * size, plasma * 1.7f);
    glows.haze(own ? at + behind_hand(scene, at) : at, 0.2f * size, plasma * (0.1f + 0.3f * beat * beat));
    if (own) glows.hold(first);
}

void add_throw_line(const View& view, const Scene& scene, Glows& glows) {
    const Fighter& fighter = scene.sim.fighters[scene.player];
    const bool holds = fighter.hand.state == HandState::ready || fighter.hand.is_live();
    if (!holds || !fighter.is_standing() || scene.viewed != scene.player || scene.eye.outside >= 0.5f ||
        !scene.eye.follows)
        return;
    auto found = view.write<ThrowLine>(scene.root);
    if (!found) return view.put(scene.root, ThrowLine{});
    ThrowLine& line = found->unmarked();
    if (line.tick != scene.sim.tick || line.path.points.empty())
        line = {scene.sim.tick, qv_sim::game::throw_preview(scene.sim, fighter)};
    const auto& points = line.path.points;
    constexpr std::size_t first = 6, step = 3;  // ticks: it begins away from the eyes
    for (std::size_t i = first; i + 1 < points.size(); i += step) {
        const float left = 1 - static_cast<float>(i) / static_cast<float>(points.size() + 30);
        const Vec3 at = in_picture(scene.frame, points[i]);
        glows.bar(at, in_picture(scene.frame, points[i + 1]), visible_radius(scene, at, 0.05f), plasma * left);
    }
    if (points.empty()) return;
    const Vec3 end = points.back();
    const Vec3 normal = line.path.rest_normal.value_or(qv_sim::geom::up_at(scene.frame.shape, end));
    const Vec3 above = in_picture(scene.frame, end, normal);
    for (const float size : {0.12f, 0.3f})
        glows.hoop(in_picture(scene.frame, end) + above * 0.03f, above, size, plasma);
}

Flight flight_of(const View& view, const Scene& scene, const Grenade& grenade) {
    constexpr float joins = 10;  // ticks
    const Vec3 way = in_picture(scene.frame, grenade.position - grenade.velocity * (scene.frame.gap / 60));
    const float since = fighters::ticks_since_throw(scene, scene.sim.fighters[grenade.owner]);
    const bool last = std::ranges::none_of(scene.sim.flying, [&](const Grenade& other) {
        return other.owner == grenade.owner && other.number > grenade.number;
    });
    const auto* points = view.get<fighters::HandPoints>(scene.root);
    if (grenade.rest || since >= joins || !last || points == nullptr) return {way};
    const auto* hand = view.get<engine::scene::Place>(points->hands[grenade.owner]);
    if (hand == nullptr) return {way};
    const float joined = smooth(since / joins);
    const Vec3 from = hand->world.translation;
    return {from + (way - from) * joined, std::lerp(fighters::held_grenade_scale * length(hand->world.x), 1.0f, joined),
            joined};
}

// Grenades are visible from afar, blink faster and faster, and draw a streak behind them.
void show_grenades(const View& view, const Scene& scene, Glows& glows) {
    for (const auto* list : {&scene.sim.flying, &scene.sim.lying})
        for (const Grenade& grenade : *list) {
            const float now = scene.frame.now();
            const float left = std::max(static_cast<float>(grenade.blast_at) - now, 0.0f) / 60;  // seconds
            const float beat = 0.5f + 0.5f * std::sin(-2 * engine::pi * 4 * std::log2(left + 0.4f));
            const auto [at, _, joined] = flight_of(view, scene, grenade);
            // The thrower has it right in front of his eyes, and must still be able to aim.
            const float size = std::min(distance(at, scene.eye.place.translation) / 2.5f, 1.0f);
            const bool own = joined < 1 && fighters::is_in_first_person(scene, grenade.owner);
            const std::size_t first = glows.all.size();
            const Vec3 floor = grenade.rest ? in_picture(scene.frame, grenade.position, grenade.rest->normal) : Vec3{};
            const float held = own ? 1 - joined : 0;  // it leaves the hand as bright as it was there
            glows.haze(at + behind_hand(scene, at) * held, (0.3f + 0.15f * beat) * size + 0.07f * held,
                       plasma * (0.12f + 0.5f * beat * beat), floor);
            if (own) glows.hold(first);
            if (grenade.rest) continue;
            const Vec3 way = in_picture(scene.frame, grenade.position, grenade.velocity);
            glows.spike(at, at - way * (0.05f * size * joined), 0.018f * size, plasma * 0.2f);
        }
}

void blast(const Moment& moment, Vec3 point) {
    const Vec3 at = moment.at(point);
    const Vec3 up = moment.up_at(point), above = in_picture(moment.scene.frame, point, up);
    const float radius = moment.scene.sim.config->weapons.grenade.radius;
    const float grown = 1 - std::exp(-moment.age / 4);
    const float left = moment.left(18);
    if (left > 0) {
        moment.glows.haze(at + above, radius * grown, plasma * (0.9f * left * left), above);
        moment.glows.haze(at + above * 0.7f, radius * 0.5f * grown, Vec3{9, 6, 7} * (2 * left * left * left), above);
        for (const float behind : {0.0f, 0.12f, 0.3f, 0.55f})  // a wave over the floor, and what follows it
            if (grown > behind)
                moment.glows.hoop(at + above * 0.05f, above, radius * (grown - behind),
                                  plasma * (1.2f * left * left / (1 + 8 * behind)));
        for (std::size_t i = 0; i < 12; ++i) {
            Vec3 way = moment.direction(400 + i);
            if (dot(way, above) < 0) way = way - above * (2 * dot(way, above));
            moment.glows.spark(at + way * (radius * grown), at + way * (radius * 0.6f * grown * grown),
                               0.03f * radius * left, plasma * left);
        }
    }
    const float bright = 1 - std::clamp((moment.age - 2) / 18, 0.0f, 1.0f);
    if (bright > 0) moment.glows.flares.push_back({at + above * 0.7f, {1, 0.36f, 0.82f}, 7e6f * bright, 17});
    cloud(moment, point, 7, 0.4f * radius, 55);
    sparks(moment, point, {.count = 30, .speed = 9, .ticks = 45, .colour = Vec3{6, 2, 2.6f}, .thick = 0.022f});
}

}  // namespace qv_show::effects

#pragma once

#include "qv_show/effects/flashes/moment.hpp"
#include "qv_show/fighters/body/held.hpp"

// A grenade on its way from the hand to its blast. Its model is one of the items.
namespace qv_show::effects {

// The light of a live grenade in a hand. `beat`: brightness of its lamp, from 1 to 0.
void add_live_grenade(const Scene& scene, const fighters::HandPoints& hands, FighterId fighter, float beat,
                      Glows& glows);

// Where the grenade in the player's hand would fly.
void add_throw_line(const engine::ecs::View& view, const Scene& scene, Glows& glows);

// In the match, a grenade starts in front of the thrower's eyes. In the picture, it leaves his hand and joins that
// path.
struct Flight {
    Vec3 at;
    float size = 1;    // what a fighter sees in his own hand is smaller
    float joined = 1;  // 0 in the hand, 1 on its path
};
Flight flight_of(const engine::ecs::View& view, const Scene& scene, const Grenade& grenade);

// The light of all flying and lying grenades.
void show_grenades(const engine::ecs::View& view, const Scene& scene, Glows& glows);

void blast(const Moment& moment, Vec3 point);

}  // namespace qv_show::effects

#pragma once

#include "qv_show/effects/flashes/moment.hpp"
#include "qv_show/fighters/body/held.hpp"

// A grenade on its way from the hand to its blast. Its model is one of the items.
namespace qv_show::effects {

// One that is turned on, in a hand. `beat`: of its lamp, from 1 to 0.
void add_live_grenade(const Scene& scene, const fighters::HandPoints& hands, FighterId fighter, float beat,
                      Glows& glows);

// Where the grenade in the player's hand would fly.
void add_throw_line(const engine::ecs::View& view, const Scene& scene, Glows& glows);

// A grenade begins its way before the eyes of who throws it. One sees it leave his hand and join that way.
struct Flight {
    Vec3 at;
    float size = 1;    // what a fighter sees in his own hand is smaller
    float joined = 1;  // from 0 on
};
Flight flight_of(const engine::ecs::View& view, const Scene& scene, const Grenade& grenade);

// The light of all that fly and lie.
void show_grenades(const engine::ecs::View& view, const Scene& scene, Glows& glows);

void blast(const Moment& moment, Vec3 point);

}  // namespace qv_show::effects

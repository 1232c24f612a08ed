#pragma once

#include "qv_show/effects/lasting.hpp"
#include "qv_show/fighters/held.hpp"

namespace qv_show::effects {

// What water, lava, wounds and a grenade that is turned on do round the bodies of those who are near enough to tell.
void add_bodies(const Scene& scene, const fighters::HandPoints* hands, Glows& glows, Lasting& lasting);

// From a grenade in one's own hand to where its haze stands: before the hand, it would paint the whole glove.
Vec3 behind_hand(const Scene& scene, Vec3 at);

// Where the grenade in the player's hand would fly.
void add_throw_line(const engine::ecs::View& view, const Scene& scene, Glows& glows);

}  // namespace qv_show::effects

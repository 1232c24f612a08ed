#pragma once

#include "qv_show/effects/lasting.hpp"

namespace qv_show::effects {

// What abilities and ultimates look like while they work.
void add_powers(const Scene& scene, Glows& glows, Lasting& lasting);

// A spark that rises beside a body, or right before one's own eyes.
void glimmer(Glows& glows, Vec3 at, Vec3 up, bool own, Vec3 colour);

// The light of a fighter's home.
Vec3 home_light(const Scene& scene, FighterId fighter);

}  // namespace qv_show::effects

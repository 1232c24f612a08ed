#pragma once

#include "qv_show/effects/lasting.hpp"

namespace qv_show::effects {

// What abilities and ultimates look like while they work.
void add_powers(const Scene& scene, Glows& glows, Lasting& lasting);

// The light of a fighter's home.
Vec3 home_light(const Scene& scene, FighterId fighter);

}  // namespace qv_show::effects

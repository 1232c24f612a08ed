#pragma once

#include "qv_show/effects/glows/lasting.hpp"
#include "qv_show/fighters/body/held.hpp"

namespace qv_show::effects {

// What water, lava, and wounds do round the bodies of those who are near enough to tell.
void add_bodies(const Scene& scene, const fighters::HandPoints* hands, Glows& glows, Lasting& lasting);

}  // namespace qv_show::effects

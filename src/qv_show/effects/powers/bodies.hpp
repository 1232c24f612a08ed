#pragma once

#include "qv_show/effects/glows/lasting.hpp"
#include "qv_show/fighters/body/held.hpp"

namespace qv_show::effects {

// Effects of water, lava and wounds around the bodies of fighters near the eye, and what they hold.
void add_body_effects(const Scene& scene, const fighters::HandPoints* hands, Glows& glows, Lasting& lasting);

}  // namespace qv_show::effects

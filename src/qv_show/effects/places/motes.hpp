#pragma once

#include "qv_show/effects/glows/glows.hpp"

namespace qv_show::effects {

// What drifts in the air of the nearest rooms: embers, bubbles, spores, fireflies, glints or dust, depending on the
// biome. A given moment always looks the same. They go out with the lights.
void add_motes(const engine::ecs::View& view, const Scene& scene, Glows& glows);

}  // namespace qv_show::effects

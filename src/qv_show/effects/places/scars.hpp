#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/effects/glows/glows.hpp"

namespace qv_show::effects {

// What shots leave on walls, floors and things, for some seconds. It goes with its room when a layer turns.
void add_scars(const engine::ecs::View& view, const Scene& scene, Glows& glows);

}  // namespace qv_show::effects

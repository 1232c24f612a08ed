#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/effects/glows/glows.hpp"

namespace qv_show::effects {

// The marks that shots leave on walls, floors and things for some seconds. They move with their room when a layer
// turns.
void add_scars(const engine::ecs::View& view, const Scene& scene, Glows& glows);

}  // namespace qv_show::effects

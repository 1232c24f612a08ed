#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

namespace qv_show::effects {

// The last step of a frame: draws what all have added to the glows, and forgets it. Of too many the first go.
void draw_glows(const engine::ecs::View& view, const Scene& scene);

}  // namespace qv_show::effects

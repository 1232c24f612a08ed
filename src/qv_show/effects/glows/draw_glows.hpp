#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

namespace qv_show::effects {

// The last step of a frame: draws everything that was added to the glows, then clears them. If there are too many, the
// first are left out.
void draw_glows(const engine::ecs::View& view, const Scene& scene);

}  // namespace qv_show::effects

#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

namespace qv_show::effects {

// Shows what flies and flashes in a fight: shots, beams, hits, blasts, shields. All of it follows from the match and
// its time.
void show_effects(const engine::ecs::View& view, const Scene& scene);

}  // namespace qv_show::effects

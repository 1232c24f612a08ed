#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

namespace qv_show::effects {

// Shows the items that lie around to be picked up, and all flying and lying grenades.
void show_items(const engine::ecs::View& view, const Scene& scene);

}  // namespace qv_show::effects

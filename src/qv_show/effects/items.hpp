#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

namespace qv_show::effects {

// What lies about to be picked up, and grenades, wherever they are.
void show_items(const engine::ecs::View& view, const Scene& scene);

}  // namespace qv_show::effects

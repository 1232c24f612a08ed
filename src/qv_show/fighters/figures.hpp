#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

namespace qv_show::fighters {

// Every fighter with what it wears and holds. From his own eyes one sees no body, but one's arms.
void show_figures(const engine::ecs::View& view, const Scene& scene);

// How much is still seen of who died.
float share_left(const Scene& scene, const Fighter& fighter);

// After the clips have posed them: who looks up or down bends to it.
void bend_figures(const engine::ecs::View& view, const Scene& scene);

}  // namespace qv_show::fighters

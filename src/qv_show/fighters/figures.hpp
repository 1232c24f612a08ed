#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

namespace qv_show::fighters {

// Every fighter with what it wears and holds. In first person, the viewed one is only a pair of arms.
void show_figures(const engine::ecs::View& view, const Scene& scene);

// How visible a fighter still is after his death.
float opacity_after_death(const Scene& scene, const Fighter& fighter);

// Runs after the clips have posed them: those who look up or down bend that way.
void bend_figures(const engine::ecs::View& view, const Scene& scene);

}  // namespace qv_show::fighters

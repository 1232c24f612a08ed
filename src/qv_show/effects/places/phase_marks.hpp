#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

namespace qv_show::effects {

// A fighter that can pass through walls sees which ones let it through now: they shine at their foot.
void show_phase_marks(const engine::ecs::View& view, const Scene& scene);

}  // namespace qv_show::effects

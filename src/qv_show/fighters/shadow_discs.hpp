#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

namespace qv_show::fighters {

// The soft round shadows under fighters, fainter where lamps cast some: they tell where one stands, and where one will
// land.
void show_discs(const engine::ecs::View& view, const Scene& scene);

}  // namespace qv_show::fighters

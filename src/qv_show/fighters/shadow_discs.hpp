#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

namespace qv_show::fighters {

// Soft round shadows that show where fighters stand or will land. They are fainter where lamps cast shadows as well.
void show_discs(const engine::ecs::View& view, const Scene& scene);

}  // namespace qv_show::fighters

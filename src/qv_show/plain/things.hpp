#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

namespace qv_show::plain {

// What flies and what lies about, as lines and small crosses; and the crosshair.
void show_things(const engine::ecs::View& view, const Scene& scene);

}  // namespace qv_show::plain

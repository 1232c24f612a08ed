#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

namespace qv_show::plain {

void show_crosshair(const engine::ecs::View& view, const Scene& scene);

}  // namespace qv_show::plain

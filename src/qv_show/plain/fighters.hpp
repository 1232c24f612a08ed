#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

namespace qv_show::plain {

// Each as the model of its race, in the clip that fits what it does. Whoever is seen from his own eyes has no body.
void show_fighters(const engine::ecs::View& view, const Scene& scene);

}  // namespace qv_show::plain

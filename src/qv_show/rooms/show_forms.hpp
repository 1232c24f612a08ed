#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

namespace qv_show {

// Draws the solids that stop fighters and shots as wireframes over the picture, to check that models match them. Also
// the plan of each room: its directions, sides, gates and zones.
void show_forms(const engine::ecs::View& view, const Scene& scene);

}  // namespace qv_show

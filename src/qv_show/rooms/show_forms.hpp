#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

namespace qv_show {

// Frames round the bodies that one bumps into and that stop shots, over everything that is drawn: whether models match.
// And the plan of each room: its directions, sides, gates and zones.
void show_forms(const engine::ecs::View& view, const Scene& scene);

}  // namespace qv_show

#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

namespace qv_show {

// Shows the rooms around the eye, or from outside all that it sees of the Cube: grounds, walls, things and lamps. Turns
// layers with everything on them, and darkens rooms whose lights go out.
void show_rooms(const engine::ecs::View& view, const Scene& scene);

}  // namespace qv_show

#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

namespace qv_show {

// The rooms around the eye, and from outside all that it sees of the Cube: grounds, walls, things and lamps. Layers
// turn with all upon them; where the lights go out, it gets dark.
void show_rooms(const engine::ecs::View& view, const Scene& scene);

}  // namespace qv_show

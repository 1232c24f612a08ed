#pragma once

#include "qv_show/hud/hud.hpp"
#include "qv_show/scene.hpp"

namespace qv_game {

using namespace qv_show;

// The map of the face under the fighter. `up` is the direction that points up on it, unless the Cube is seen from
// outside: then the map is turned like the picture.
MapView map_of(const Scene& scene, const Fighter& fighter, Vec3 up);

}  // namespace qv_game

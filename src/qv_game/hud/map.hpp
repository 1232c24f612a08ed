#pragma once

#include "qv_show/hud/hud.hpp"
#include "qv_show/scene.hpp"

namespace qv_game {

using namespace qv_show;

// The face under the fighter. `up` is the way that is up on it, unless the Cube is seen from outside: then the map lies
// as the picture does.
MapView map_of(const Scene& scene, const Fighter& fighter, Vec3 up);

}  // namespace qv_game

#pragma once

#include "qv_show/hud/hud.hpp"
#include "qv_show/scene.hpp"

namespace qv_game {

using namespace qv_show;

// The face under the fighter as it sees it: what lies ahead is above.
MapView map_of(const Scene& scene, const Fighter& fighter);

}  // namespace qv_game

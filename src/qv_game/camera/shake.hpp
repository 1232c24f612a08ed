#pragma once

#include <span>

#include "qv_show/scene.hpp"

namespace qv_game {

using namespace qv_show;

// How far blasts, hits, heavy shots and the turning of the fighter's layer roll the picture around its middle, in
// radians. What he aims at stays under the crosshair.
float shake(std::span<const TimedEvent> log, const TapeFrame& frame, FighterId viewed);

}  // namespace qv_game

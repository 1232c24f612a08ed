#pragma once

#include "qv_show/effects/glows/glows.hpp"

namespace qv_show::effects {

// Marks where a lesson sends the player: a ring on the floor under a shaft of light that is visible over walls.
void add_goal(const Scene& scene, Glows& glows);

}  // namespace qv_show::effects

#pragma once

#include "qv_show/effects/glows/glows.hpp"

namespace qv_show::effects {

// Where a lesson sends its student: a ring on the floor under a shaft of light that one sees over walls.
void add_goal(const Scene& scene, Glows& glows);

}  // namespace qv_show::effects

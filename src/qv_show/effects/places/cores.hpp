#pragma once

#include "qv_show/effects/glows/glows.hpp"

namespace qv_show::effects {

// The radioactive thing in each room of the Reactor: waves run from it as far as it does harm.
void add_cores(const Scene& scene, Glows& glows);

}  // namespace qv_show::effects

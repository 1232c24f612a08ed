#pragma once

#include "qv_show/effects/glows/glows.hpp"

namespace qv_show::effects {

// The one thing in a room of the Reactor that radiates: waves run from it as far as they hurt.
void add_cores(const Scene& scene, Glows& glows);

}  // namespace qv_show::effects

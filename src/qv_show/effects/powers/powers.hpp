#pragma once

#include "qv_show/effects/glows/lasting.hpp"

namespace qv_show::effects {

// What abilities and ultimates look like while they work.
void add_powers(const Scene& scene, Glows& glows, Lasting& lasting);

}  // namespace qv_show::effects

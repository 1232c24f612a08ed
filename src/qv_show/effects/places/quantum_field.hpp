#pragma once

#include "qv_show/effects/glows/glows.hpp"

namespace qv_show::effects {

// The Quantum Field: panes between emitters that stop the shots of guests, tiles that are ready to carry somebody or
// rest, and the feet of wormholes.
void add_field(const Scene& scene, Glows& glows);

}  // namespace qv_show::effects

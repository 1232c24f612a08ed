#pragma once

#include "qv_show/effects/glows/glows.hpp"

namespace qv_show::effects {

// The Quantum Field: barriers between emitters that stop the shots of visitors, teleport tiles, and the mouths of
// wormholes.
void add_quantum_field(const Scene& scene, Glows& glows);

}  // namespace qv_show::effects

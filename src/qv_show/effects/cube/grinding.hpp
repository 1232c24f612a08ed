#pragma once

#include "qv_show/effects/flashes/moment.hpp"
#include "qv_sim/sim/calendar.hpp"

// A turning layer is as heavy as a face of the Cube: where it rubs against the next one, sparks fly.
namespace qv_show::effects {

void add_grinding(const Scene& scene, Glows& glows);

// When it breaks loose and when it locks in, dust leaps from the whole cut.
void jolt(const Moment& moment, const qv_cube::Move& move);

}  // namespace qv_show::effects

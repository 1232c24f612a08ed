#pragma once

#include "qv_show/effects/flashes/moment.hpp"
#include "qv_sim/sim/calendar.hpp"

// Sparks fly where a turning layer rubs against the next one.
namespace qv_show::effects {

void add_grinding(const Scene& scene, Glows& glows);

// Dust bursts from the whole cut when a layer breaks loose and when it locks in.
void show_layer_jolt(const Moment& moment, const qv_cube::Move& move);

}  // namespace qv_show::effects

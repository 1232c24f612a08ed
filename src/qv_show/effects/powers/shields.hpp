#pragma once

#include "qv_show/effects/flashes/moment.hpp"

// The panes of light that fighters hold in front of them.
namespace qv_show::effects {

void show_shields(const Scene& scene, Glows& glows);

// Rings spread over the shield where it has stopped something.
void stopped(const Moment& moment, const ShieldStopped& stop);

}  // namespace qv_show::effects

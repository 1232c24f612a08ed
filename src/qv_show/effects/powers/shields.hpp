#pragma once

#include "qv_show/effects/flashes/moment.hpp"

// The panes of light that fighters hold before them.
namespace qv_show::effects {

void show_shields(const Scene& scene, Glows& glows);

// Where something was stopped, rings run out over the cells.
void stopped(const Moment& moment, const ShieldStopped& stop);

}  // namespace qv_show::effects

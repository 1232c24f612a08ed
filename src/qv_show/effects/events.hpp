#pragma once

#include <optional>

#include "qv_show/effects/flashes/moment.hpp"
#include "qv_show/fighters/body/held.hpp"

namespace qv_show::effects {

// Shows the short effects of an event. `muzzle`: of a beam, relative to the eye when it was fired.
void show_event(const Moment& moment, const Event& event, const fighters::HandPoints* hands,
                const std::optional<Vec3>& muzzle);

}  // namespace qv_show::effects

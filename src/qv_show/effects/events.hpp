#pragma once

#include <optional>

#include "qv_show/effects/flashes/moment.hpp"
#include "qv_show/fighters/body/held.hpp"

namespace qv_show::effects {

// All that an event shows for a moment. `muzzle`: that a beam has left, as the eye saw it then.
void show_event(const Moment& moment, const Event& event, const fighters::HandPoints* hands,
                const std::optional<Vec3>& muzzle);

}  // namespace qv_show::effects

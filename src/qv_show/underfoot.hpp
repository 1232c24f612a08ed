#pragma once

#include <optional>

#include "qv_show/scene.hpp"
#include "qv_sim/config/layouts.hpp"

// What one sees of the ground, whose pools have shores of their own: for the rules they are rectangles and discs.
namespace qv_show {

// What a point of the match lies over.
std::optional<qv_sim::config::ZoneKind> ground_at(const Scene& scene, Vec3 point);

// Metres from the shore of the water below a point of the match, more inside and less than 0 on dry land.
float in_water(const Scene& scene, Vec3 point);

}  // namespace qv_show

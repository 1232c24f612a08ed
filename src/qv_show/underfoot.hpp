#pragma once

#include <optional>

#include "qv_show/scene.hpp"
#include "qv_sim/config/layouts.hpp"

// The ground as it is drawn: its pools have uneven shores, while for the rules they are rectangles and discs.
namespace qv_show {

// The kind of ground below a point of the match.
std::optional<qv_sim::config::ZoneKind> ground_at(const Scene& scene, Vec3 point);

// How many metres a point of the match is from the shore: positive over water, negative over dry land.
float metres_into_water(const Scene& scene, Vec3 point);

}  // namespace qv_show

#pragma once

#include <cmath>
#include <optional>

#include "qv_base/vec.hpp"

namespace qv_sim::geom {

using qv_base::Vec3;

// Where a line is inside a ball; or inside an endless cylinder, if both vectors are perpendicular to its axis.
struct Chord {
    float from = 0, to = 0;
};
inline std::optional<Chord> chord(Vec3 from_middle, Vec3 direction, float radius) {
    const float speed = dot(direction, direction);
    if (speed < 1e-12f) {
        if (dot(from_middle, from_middle) > radius * radius) return std::nullopt;
        return Chord{-INFINITY, INFINITY};
    }
    // Measured from the closest approach, no large number is squared, so distant shots stay exact.
    const float closest = -dot(from_middle, direction) / speed;
    const Vec3 miss = from_middle + direction * closest;
    const float room = radius * radius - dot(miss, miss);
    if (!(room >= 0)) return std::nullopt;
    const float half = std::sqrt(room / speed);
    return Chord{closest - half, closest + half};
}

}  // namespace qv_sim::geom

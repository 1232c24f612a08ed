#pragma once

#include <algorithm>

#include "qv_base/vec.hpp"

namespace qv_sim::geom {

// The point of the straight line between two ends that is nearest to `point`. For Vec2 and Vec3.
template <class Vec>
Vec nearest_on_line(Vec from, Vec to, Vec point) {
    const Vec way = to - from;
    const float square = dot(way, way);
    if (!(square > 0)) return from;
    return from + way * std::clamp(dot(point - from, way) / square, 0.0f, 1.0f);
}

}  // namespace qv_sim::geom

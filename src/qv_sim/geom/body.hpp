#pragma once

#include <optional>

#include "qv_base/vec.hpp"

// Rays against single shapes at any angle: bodies and shields. `direction` is a unit vector; the result is the distance
// at which the ray hits the shape, 0 when it starts inside.
namespace qv_sim::geom {

using qv_base::Vec3;

// All that lies within `radius` of the line between two points.
std::optional<float> cast_at_capsule(Vec3 origin, Vec3 direction, Vec3 from, Vec3 to, float radius);

// The same, but cut off flat at both ends.
std::optional<float> cast_at_tube(Vec3 origin, Vec3 direction, Vec3 from, Vec3 to, float radius);

// A flat rectangle without thickness, hit from both sides.
struct Panel {
    Vec3 center;
    Vec3 along, up;  // perpendicular unit vectors
    float half_length = 0, half_height = 0;
};
std::optional<float> cast_at_panel(Vec3 origin, Vec3 direction, const Panel& panel);

}  // namespace qv_sim::geom

#pragma once

#include <optional>

#include "qv_base/vec.hpp"

// Sines, frames and rotations that come out the same on every machine: they use no function of the maths library whose
// last bit may differ.
namespace qv_sim::geom {

using qv_base::Vec3;

struct SinCos {
    float sin, cos;
};
// Of an angle in degrees; NaN for an angle that is not finite.
SinCos sin_cos_deg(float degrees);

// The unit vector along v; nothing when v has no direction (zero, infinite or NaN). Holds for the smallest and the
// largest vectors too.
std::optional<Vec3> normalised(Vec3 v);

struct Frame {
    Vec3 forward, side;
};
// `forward` is the hint projected onto the plane perpendicular to `up`, as a unit vector; `side` is forward × up.
// Without a usable hint, the coordinate axis least aligned with `up` takes its place.
Frame frame_basis(Vec3 up, Vec3 hint);

// v, turned by the shortest rotation that takes the direction `from` onto the direction `to`.
Vec3 rotation_between(Vec3 from, Vec3 to, Vec3 v);

}  // namespace qv_sim::geom

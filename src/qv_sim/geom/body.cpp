#include "qv_sim/geom/body.hpp"

#include <algorithm>
#include <cmath>

namespace qv_sim::geom {
namespace {

// Where a ray enters the ball, or the endless tube when the vectors have lost what they had along it.
std::optional<float> enters_round(Vec3 from_middle, Vec3 direction, float radius) {
    const float speed = dot(direction, direction);
    if (speed < 1e-12f) return std::nullopt;
    // Seen from the nearest approach nothing large is squared, so far shots stay exact.
    const float closest = -dot(from_middle, direction) / speed;
    const Vec3 miss = from_middle + direction * closest;
    const float room = radius * radius - dot(miss, miss);
    if (!(room >= 0)) return std::nullopt;
    return closest - std::sqrt(room / speed);
}

}  // namespace

std::optional<float> cast_at_capsule(Vec3 origin, Vec3 direction, Vec3 from, Vec3 to, float radius) {
    const Vec3 line = to - from;
    const float size = length(line);
    const Vec3 axis = size > 0 ? line / size : Vec3{};
    const Vec3 off = origin - from;
    const float along = dot(off, axis);
    if (length(off - axis * std::clamp(along, 0.0f, size)) <= radius) return 0;

    std::optional<float> first;
    const auto meets = [&](std::optional<float> distance) {
        if (distance && *distance >= 0 && (!first || *distance < *first)) first = distance;
    };
    meets(enters_round(off, direction, radius));
    meets(enters_round(origin - to, direction, radius));
    const float slope = dot(direction, axis);
    const auto side = enters_round(off - axis * along, direction - axis * slope, radius);
    if (side && along + slope * *side >= 0 && along + slope * *side <= size) meets(side);
    return first;
}

std::optional<float> cast_at_panel(Vec3 origin, Vec3 direction, const Panel& panel) {
    const Vec3 normal = cross(panel.along, panel.up);
    const float slope = dot(direction, normal);
    if (!(std::abs(slope) >= 1e-6f)) return std::nullopt;
    const Vec3 off = origin - panel.center;
    const float distance = -dot(off, normal) / slope;
    if (!(distance >= 0)) return std::nullopt;
    const Vec3 at = off + direction * distance;
    if (std::abs(dot(at, panel.along)) > panel.half_length || std::abs(dot(at, panel.up)) > panel.half_height)
        return std::nullopt;
    return distance;
}

}  // namespace qv_sim::geom

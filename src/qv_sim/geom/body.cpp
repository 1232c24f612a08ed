#include "qv_sim/geom/body.hpp"

#include <algorithm>
#include <cmath>

#include "qv_sim/geom/chord.hpp"

namespace qv_sim::geom {

std::optional<float> cast_at_capsule(Vec3 origin, Vec3 direction, Vec3 from, Vec3 to, float radius) {
    const Vec3 line = to - from;
    const float size = length(line);
    const Vec3 axis = size > 0 ? line / size : Vec3{};
    const Vec3 off = origin - from;
    const float along = dot(off, axis);
    if (length(off - axis * std::clamp(along, 0.0f, size)) <= radius) return 0;

    std::optional<float> first;
    const auto meets = [&](float distance) {
        if (distance >= 0 && (!first || distance < *first)) first = distance;
    };
    if (const auto ball = chord(off, direction, radius)) meets(ball->from);
    if (const auto ball = chord(origin - to, direction, radius)) meets(ball->from);
    const float slope = dot(direction, axis);
    if (const auto tube = chord(off - axis * along, direction - axis * slope, radius)) {
        const float height = along + slope * tube->from;
        if (height >= 0 && height <= size) meets(tube->from);
    }
    return first;
}

std::optional<float> cast_at_tube(Vec3 origin, Vec3 direction, Vec3 from, Vec3 to, float radius) {
    const Vec3 line = to - from;
    const float size = length(line);
    const Vec3 axis = size > 0 ? line / size : Vec3{};
    const Vec3 off = origin - from;
    const float along = dot(off, axis), slope = dot(direction, axis);
    const auto round = chord(off - axis * along, direction - axis * slope, radius);
    if (!round || (slope == 0 && !(along >= 0 && along <= size))) return std::nullopt;
    const float low = slope == 0 ? round->from : -along / slope, high = slope == 0 ? round->to : (size - along) / slope;
    const float enters = std::max(round->from, std::min(low, high)), leaves = std::min(round->to, std::max(low, high));
    if (!(enters <= leaves && leaves >= 0)) return std::nullopt;
    return std::max(enters, 0.0f);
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

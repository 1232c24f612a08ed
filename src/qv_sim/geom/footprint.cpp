#include "qv_sim/geom/footprint.hpp"

#include <algorithm>
#include <array>

#include "qv_sim/geom/line.hpp"

namespace qv_sim::geom {
namespace {

float distance(Vec2 a, Vec2 b) { return length(a - b); }

float distance_to_line(Vec2 p, Vec2 from, Vec2 to) { return distance(p, nearest_on_line(from, to, p)); }

float distance_to(const Rect& rect, Vec2 p) {
    return length(Vec2{std::max({rect.min.x - p.x, 0.0f, p.x - rect.max.x}),
                       std::max({rect.min.y - p.y, 0.0f, p.y - rect.max.y})});
}

bool intersects(const Rect& rect, Vec2 from, Vec2 to) {
    float first = 0, last = 1;
    const auto clip = [&](float start, float step, float low, float high) {
        if (step == 0) return low <= start && start <= high;
        const float a = (low - start) / step, b = (high - start) / step;
        first = std::max(first, std::min(a, b));
        last = std::min(last, std::max(a, b));
        return first <= last;
    };
    return clip(from.x, to.x - from.x, rect.min.x, rect.max.x) && clip(from.y, to.y - from.y, rect.min.y, rect.max.y);
}

float distance_to(const Rect& rect, Vec2 from, Vec2 to) {
    if (intersects(rect, from, to)) return 0;
    float least = std::min(distance_to(rect, from), distance_to(rect, to));
    for (const Vec2 corner : {rect.min, Vec2{rect.max.x, rect.min.y}, rect.max, Vec2{rect.min.x, rect.max.y}})
        least = std::min(least, distance_to_line(corner, from, to));
    return least;
}

}  // namespace

bool contains(const Footprint& shape, Vec2 p) {
    if (const auto* disc = std::get_if<Disc>(&shape)) {
        const Vec2 off = p - disc->center;
        return dot(off, off) <= disc->radius * disc->radius;
    }
    const auto& [min, max] = std::get<Rect>(shape);
    return min.x <= p.x && p.x <= max.x && min.y <= p.y && p.y <= max.y;
}

Rect bounds(const Footprint& shape) {
    if (const auto* rect = std::get_if<Rect>(&shape)) return *rect;
    const auto& [center, radius] = std::get<Disc>(shape);
    return {center - Vec2{radius, radius}, center + Vec2{radius, radius}};
}

Vec2 center(const Footprint& shape) {
    if (const auto* disc = std::get_if<Disc>(&shape)) return disc->center;
    const auto& [min, max] = std::get<Rect>(shape);
    return (min + max) * 0.5f;
}

float gap(const Footprint& shape, Vec2 point) {
    if (const auto* disc = std::get_if<Disc>(&shape))
        return std::max(distance(disc->center, point) - disc->radius, 0.0f);
    return distance_to(std::get<Rect>(shape), point);
}

float gap(const Footprint& a, const Footprint& b) {
    if (const auto* disc = std::get_if<Disc>(&a)) return std::max(gap(b, disc->center) - disc->radius, 0.0f);
    if (const auto* disc = std::get_if<Disc>(&b)) return std::max(gap(a, disc->center) - disc->radius, 0.0f);
    const auto &p = std::get<Rect>(a), &q = std::get<Rect>(b);
    return length(Vec2{std::max({q.min.x - p.max.x, 0.0f, p.min.x - q.max.x}),
                       std::max({q.min.y - p.max.y, 0.0f, p.min.y - q.max.y})});
}

float gap(const Footprint& shape, const Lane& lane) {
    const auto* disc = std::get_if<Disc>(&shape);
    const float clear = disc ? distance_to_line(disc->center, lane.from, lane.to) - disc->radius
                             : distance_to(std::get<Rect>(shape), lane.from, lane.to);
    return std::max(clear - lane.radius, 0.0f);
}

}  // namespace qv_sim::geom

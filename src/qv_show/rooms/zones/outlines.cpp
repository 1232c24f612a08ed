#include "qv_show/rooms/zones/outlines.hpp"

#include <algorithm>
#include <cmath>

#include "qv_show/rooms/convex.hpp"

namespace qv_show::rooms {

using engine::pi;
using engine::Vec2;
using qv_sim::geom::Footprint;

float side_of(Vec2 a, Vec2 b, Vec2 p) { return (b.x - a.x) * (p.y - a.y) - (b.y - a.y) * (p.x - a.x); }

bool inside(const Outline& outline, Vec2 p, float slack) {
    for (std::size_t i = 0; i < outline.size(); ++i)
        if (side_of(outline[i], outline[(i + 1) % outline.size()], p) < slack) return false;
    return !outline.empty();
}

float area_of(const Outline& outline) {
    float area = 0;
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const Vec2 a = outline[i], b = outline[(i + 1) % outline.size()];
        area += (a.x * b.y - b.x * a.y) / 2;
    }
    return area;
}

qv_sim::geom::Rect box_of(const Outline& outline) {
    qv_sim::geom::Rect box{outline.front(), outline.front()};
    for (const Vec2 at : outline) {
        box.min = {std::min(box.min.x, at.x), std::min(box.min.y, at.y)};
        box.max = {std::max(box.max.x, at.x), std::max(box.max.y, at.y)};
    }
    return box;
}

namespace {

Outline clamp_to_room(const Outline& outline, float side) {
    Outline out;
    for (const Vec2 p : outline) {
        const Vec2 kept{std::clamp(p.x, 0.0f, side), std::clamp(p.y, 0.0f, side)};
        if (out.empty() || (length(kept - out.back()) > 1e-4f && length(kept - out.front()) > 1e-4f))
            out.push_back(kept);
    }
    return out;
}

}  // namespace

Outline outline_of(const Footprint& shape, float side, int corners) {
    if (const auto* rect = std::get_if<qv_sim::geom::Rect>(&shape))
        return clamp_to_room({rect->min, {rect->max.x, rect->min.y}, rect->max, {rect->min.x, rect->max.y}}, side);
    const auto& disc = std::get<qv_sim::geom::Disc>(shape);
    Outline out;
    for (int i = 0; i < corners; ++i) {
        const float angle = 2 * pi * static_cast<float>(i) / static_cast<float>(corners);
        out.push_back(disc.center + Vec2{std::cos(angle), std::sin(angle)} * disc.radius);
    }
    return clamp_to_room(out, side);
}

Outline clip_beyond(const Outline& outline, Vec2 from, Vec2 way, float far) {
    return clip_convex(outline, [&](Vec2 at) { return far - dot(at - from, way); });
}

std::vector<Outline> subtract(Outline shape, const Outline& other) {
    std::vector<Outline> left;
    const auto keep = [&](Outline part) {
        if (area_of(part) > 1e-4f) left.push_back(std::move(part));
    };
    const Outline whole = shape;
    for (std::size_t i = 0; i < other.size(); ++i) {
        const auto within = [&](Vec2 at) { return side_of(other[i], other[(i + 1) % other.size()], at); };
        keep(clip_convex(shape, [&](Vec2 at) { return -within(at); }));
        shape = clip_convex(shape, within);
    }
    return area_of(shape) > 1e-4f ? left : std::vector<Outline>{whole};
}

}  // namespace qv_show::rooms

#pragma once

#include <variant>

#include "qv_base/vec.hpp"

// Flat shapes on the floor of a room, in (u, v) metres.
namespace qv_sim::geom {

using qv_base::Vec2;

struct Disc {
    Vec2 center;
    float radius = 0;

    friend bool operator==(const Disc&, const Disc&) = default;
};

struct Rect {
    Vec2 min, max;

    friend bool operator==(const Rect&, const Rect&) = default;
};

using Footprint = std::variant<Disc, Rect>;

// A lane: all that lies within `radius` of the line between two points.
struct Lane {
    Vec2 from, to;
    float radius = 0;
};

bool contains(const Footprint& shape, Vec2 point);  // edges included
Rect bounds(const Footprint& shape);
Vec2 center(const Footprint& shape);

// Clear distances; 0 for what touches or overlaps.
float gap(const Footprint& shape, Vec2 point);
float gap(const Footprint& a, const Footprint& b);
float gap(const Footprint& shape, const Lane& lane);

}  // namespace qv_sim::geom

#pragma once

#include <cstdint>
#include <optional>

#include "qv_base/vec.hpp"
#include "qv_sim/geom/footprint.hpp"

// The solid bodies that furnish a room.
namespace qv_sim::geom {

using qv_base::Vec3;

struct Box {
    Vec3 min, max;
};

// A turn about the middle, in the plane of the axes a and b.
struct PlaneTurn {
    float cos = 1, sin = 0;
    std::uint8_t a = 0, b = 1;

    friend bool operator==(const PlaneTurn&, const PlaneTurn&) = default;
};

enum class Form : std::uint8_t { Box, Ball, Cylinder };

// In a room, the axes are u, v and up, and the floor is at height 0. In a block they are x, y and z of the solved Cube.
struct Solid {
    Form form = Form::Box;
    std::uint8_t axis = 2;  // along which a cylinder lies
    Vec3 center;
    Vec3 half;  // half extents before the turn
    PlaneTurn turn;

    friend bool operator==(const Solid&, const Solid&) = default;
};

Box bounds(const Solid& solid);

// Only for solids in room coordinates.
Footprint footprint(const Solid& solid);
inline float top(const Solid& solid) { return solid.center.z + solid.half.z; }

struct Nearest {
    float distance = 0;  // below 0 inside
    Vec3 away;           // the unit vector out of the solid
};
Nearest nearest(const Solid& solid, Vec3 point);
// To the line between two points, like the axis of a standing body.
Nearest nearest(const Solid& solid, Vec3 from, Vec3 to);

struct RayHit {
    float distance = 0;
    Vec3 normal;
};
// `direction` is a unit vector. A ray that starts inside hits at distance 0.
std::optional<RayHit> cast(const Solid& solid, Vec3 origin, Vec3 direction, float length);

}  // namespace qv_sim::geom

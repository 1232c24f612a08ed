#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <optional>

#include "qv_base/vec.hpp"
#include "qv_cube/shape.hpp"

// The surface that everybody walks on: a box about the middle of the Cube, its edges and corners rounded. Gravity pulls
// towards the nearest floor, so every face has a down of its own and the ridges between them can be walked.
namespace qv_sim::geom {

using qv_base::Vec2;
using qv_base::Vec3;

struct Shape {
    float room_size = 0;    // the side of a room's flat floor
    float edge_radius = 0;  // of the rounding; also how far the floors lie outside the flat box
    float flat_half = 0;    // half the side of the flat box
    std::uint8_t size = 0;  // rooms along an edge of the Cube

    friend bool operator==(const Shape&, const Shape&) = default;
};
Shape make_shape(int size, float room_size, float edge_radius);

// Where the Cube is cut between the layers k - 1 and k, on every axis.
inline float cut(const Shape& shape, int k) { return static_cast<float>(2 * k - shape.size) * shape.room_size / 2; }

// The layer that a coordinate belongs to; a point on a cut belongs to the upper one.
inline std::uint8_t layer_at(const Shape& shape, float coordinate) {
    std::uint8_t layer = 0;
    while (layer + 1 < shape.size && coordinate >= cut(shape, layer + 1)) ++layer;
    return layer;
}

// The floor that is nearest to a point.
struct Floor {
    Vec3 point;
    Vec3 up;
    float height = 0;  // of the given point over it; below 0 under the surface
};
Floor nearest_floor(const Shape& shape, Vec3 point);
Vec3 up_at(const Shape& shape, Vec3 point);
float height_at(const Shape& shape, Vec3 point);

// The first distance between `from` and `to` at which a ray is no higher than `height` over the floor. `direction` is a
// unit vector.
std::optional<float> cast_at_height(const Shape& shape, float height, Vec3 origin, Vec3 direction, float from,
                                    float to);

// The place on the surface that a point lies over.
struct Spot {
    qv_cube::Face face{};
    qv_cube::Cell cell;
};
Spot spot_under(const Shape& shape, Vec3 point);

}  // namespace qv_sim::geom

#include "qv_sim/geom/shape.hpp"

namespace qv_sim::geom {
namespace {

float sign_of(float x) { return x < 0 ? -1.0f : 1.0f; }

// How far a point is outside the flat box, and the direction from the box to the point.
struct Outside {
    float distance = 0;
    Vec3 up;
};

Outside outside(float half, Vec3 p) {
    const Vec3 size{std::abs(p.x), std::abs(p.y), std::abs(p.z)};
    const bool x = size.x > half, y = size.y > half, z = size.z > half;
    if (x + y + z == 1) {  // over a flat floor, the usual case
        if (x) return {size.x - half, {sign_of(p.x), 0, 0}};
        if (y) return {size.y - half, {0, sign_of(p.y), 0}};
        return {size.z - half, {0, 0, sign_of(p.z)}};
    }
    if (x + y + z == 0) {  // inside: out through the nearest face
        const std::size_t axis = size.z > std::max(size.x, size.y) ? 2 : size.y > size.x ? 1 : 0;
        Vec3 up;
        up[axis] = sign_of(p[axis]);
        return {size[axis] - half, up};
    }
    const Vec3 over{std::max(size.x - half, 0.0f), std::max(size.y - half, 0.0f), std::max(size.z - half, 0.0f)};
    const float most = std::max(over.x, std::max(over.y, over.z));
    const Vec3 scaled = over / most;
    const float stretch = length(scaled);
    const Vec3 n = scaled / stretch;
    return {most * stretch, {sign_of(p.x) * n.x, sign_of(p.y) * n.y, sign_of(p.z) * n.z}};
}

}  // namespace

Shape make_shape(int size, float room_size, float edge_radius) {
    return {room_size, edge_radius, static_cast<float>(size) * room_size / 2, static_cast<std::uint8_t>(size)};
}

Floor nearest_floor(const Shape& shape, Vec3 p) {
    const auto [distance, up] = outside(shape.flat_half, p);
    const float height = distance - shape.edge_radius;
    if (distance <= 0) return {p - up * height, up, height};
    const auto onto_box = [half = shape.flat_half](float x) { return std::clamp(x, -half, half); };
    return {Vec3{onto_box(p.x), onto_box(p.y), onto_box(p.z)} + up * shape.edge_radius, up, height};
}

Vec3 up_at(const Shape& shape, Vec3 point) { return outside(shape.flat_half, point).up; }

float height_at(const Shape& shape, Vec3 point) { return outside(shape.flat_half, point).distance - shape.edge_radius; }

std::optional<float> cast_at_height(const Shape& shape, float height, Vec3 origin, Vec3 direction, float from,
                                    float to) {
    // Height is convex along a line, so Newton's method approaches the crossing and never oversteps it.
    const float level = shape.edge_radius + height;
    for (int step = 0; step < 32; ++step) {
        const auto [distance, up] = outside(shape.flat_half, origin + direction * from);
        const float above = distance - level;
        if (above <= 1e-5f) return from;
        const float slope = dot(up, direction);
        if (!(slope < 0)) return std::nullopt;
        const float next = from - above / slope;
        if (!(next <= to)) return std::nullopt;
        if (next == from) return from;
        from = next;
    }
    return from;
}

Spot spot_under(const Shape& shape, Vec3 point) {
    using qv_cube::Axis;
    const float x = std::abs(point.x), y = std::abs(point.y), z = std::abs(point.z);
    const Axis axis = z > std::max(x, y) ? Axis{2} : y > x ? Axis{1} : Axis{0};
    const bool negative = point[axis] < 0;
    Spot spot{qv_cube::face_towards(axis, negative ? qv_cube::Side::neg : qv_cube::Side::pos),
              {layer_at(shape, point.x), layer_at(shape, point.y), layer_at(shape, point.z)}};
    spot.cell[axis] = negative ? std::uint8_t{0} : static_cast<std::uint8_t>(shape.size - 1);
    return spot;
}

}  // namespace qv_sim::geom

#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "engine/math.hpp"

namespace engine::asset {

// The smallest box around some points; empty while `low` is above `high`.
struct Bounds {
    Vec3 low{1, 1, 1}, high{-1, -1, -1};

    constexpr bool empty() const { return low.x > high.x; }
    constexpr Vec3 centre() const { return (low + high) * 0.5f; }
    constexpr Vec3 half_size() const { return (high - low) * 0.5f; }
    void include(Vec3 p);
};

// Triangles in main memory. Positions and normals are always there; every other list is empty or has an entry for every
// vertex. Colours are linear and may exceed 1. Without indices the vertices are drawn in order.
struct Mesh {
    std::vector<Vec3> positions;
    std::vector<Vec3> normals;
    std::vector<Vec4> colours;
    std::vector<Vec2> uv0;
    std::vector<Vec2> uv1;
    std::vector<Vec4> tangents;
    std::vector<std::array<std::uint16_t, 4>> joints;
    std::vector<Vec4> weights;
    std::vector<std::uint32_t> indices;
    Bounds bounds;
    // Drop the lists as soon as the card has them.
    bool only_for_drawing = false;
};

Bounds bounds_of(const std::vector<Vec3>& points);

}  // namespace engine::asset

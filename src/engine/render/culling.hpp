#pragma once

#include <array>

#include "engine/asset/mesh.hpp"
#include "engine/render/mesh.hpp"
#include "engine/render/scene.hpp"

namespace engine::render {

// A box that stands in the world in any direction.
struct Box {
    Vec3 centre;
    std::array<Vec3, 3> half;  // from the centre to the middle of three faces

    float radius() const { return length(half[0]) + length(half[1]) + length(half[2]); }
};
Box box_of(const asset::Bounds& bounds, const Affine& place);
Box box_of(const Thing& thing);

// The points p with dot(plane, (p, 1)) >= 0 for every plane; planes have normals of length 1.
struct Frustum {
    std::array<Vec4, 6> planes;

    bool touches(const Box& box) const;
    bool touches(Vec3 centre, float radius) const;
};
Frustum frustum_of(const Camera& camera, float aspect);

Mat4 clip_from_world(const Affine& place, float vertical_angle, float aspect, float near);

// How much of a thing is seen that far from the camera: 0 to 1.
float seen_at(const VisibleRange& range, float metres);

}  // namespace engine::render

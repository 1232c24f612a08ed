#pragma once

#include <array>
#include <tuple>

#include "engine/asset/mesh.hpp"
#include "engine/render/mesh.hpp"
#include "engine/render/scene.hpp"

namespace engine::render {

// An oriented box in the world.
struct Box {
    Vec3 centre;
    std::array<Vec3, 3> half;  // from the centre to the middle of three faces

    float radius() const { return length(half[0]) + length(half[1]) + length(half[2]); }
};
Box box_of(const asset::Bounds& bounds, const Affine& place);
Box box_of(const Thing& thing);
float distance_to(const Box& box, Vec3 point);  // metres

// The points p with dot(plane, (p, 1)) >= 0 for every plane; planes have normals of length 1.
struct Frustum {
    std::array<Vec4, 6> planes;

    bool touches(const Box& box) const;
    bool touches(Vec3 centre, float radius) const;
    // Whether the box or its shadow touches it, as cast by a lamp of that range.
    bool touches_shadow(const Box& box, Vec3 lamp, float range) const;
};
Frustum frustum_of(const Camera& camera, float aspect);

// Occlusion culling: what lies behind a camera's bulks.
class Hidden {
  public:
    Hidden() = default;  // hides nothing
    explicit Hidden(const Camera& camera);
    // Whether a single bulk hides all of the box.
    bool holds(const Box& box) const;

  private:
    struct Hider {
        Affine from_world;  // to the space in which the bulk reaches from -1 to 1 on each axis
        Vec3 eye;
    };
    std::array<Hider, std::tuple_size_v<decltype(Camera::bulks)>> hiders_;
    std::size_t count_ = 0;
};

// What a pass can see.
struct Sight {
    Frustum frustum;
    Hidden hidden{};
};

Mat4 clip_from_world(const Affine& place, float vertical_angle, float aspect, float near);

// The share of a thing's opacity that is left at that distance from the camera.
float opacity_at(const VisibleRange& range, float metres);

}  // namespace engine::render

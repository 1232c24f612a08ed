#include "engine/render/culling.hpp"

#include <algorithm>
#include <cmath>

namespace engine::render {

Box box_of(const asset::Bounds& bounds, const Affine& place) {
    const Vec3 half = bounds.half_size();
    return {place.point(bounds.centre()), {place.x * half.x, place.y * half.y, place.z * half.z}};
}

Box box_of(const Thing& thing) {
    if (thing.joints.empty() || !thing.mesh->skinned()) return box_of(thing.mesh->bounds, thing.place);
    asset::Bounds around;
    const auto& joints = thing.mesh->joint_bounds;
    for (std::size_t i = 0; i < std::min(joints.size(), thing.joints.size()); ++i) {
        if (joints[i].empty()) continue;
        const Box box = box_of(joints[i], thing.joints[i]);
        const auto reach = [&](std::size_t axis) {
            return std::fabs(box.half[0][axis]) + std::fabs(box.half[1][axis]) + std::fabs(box.half[2][axis]);
        };
        const Vec3 half{reach(0), reach(1), reach(2)};
        around.include(box.centre - half);
        around.include(box.centre + half);
    }
    return box_of(around, {});
}

float distance_to(const Box& box, Vec3 point) {
    const Vec3 from = point - box.centre;
    Vec3 aside = from;
    for (const Vec3& half : box.half)
        aside -= half * std::clamp(dot(from, half) / std::max(dot(half, half), 1e-9f), -1.0f, 1.0f);
    return length(aside);
}

namespace {

// How far a box reaches along a direction from its centre.
float reach_of(const Box& box, Vec3 n) {
    return std::fabs(dot(n, box.half[0])) + std::fabs(dot(n, box.half[1])) + std::fabs(dot(n, box.half[2]));
}

}  // namespace

bool Frustum::touches(const Box& box) const {
    return std::ranges::all_of(planes, [&](const Vec4& plane) {
        const Vec3 n = xyz(plane);
        return dot(n, box.centre) + plane.w + reach_of(box, n) >= 0;
    });
}

bool Frustum::touches_shadow(const Box& box, Vec3 lamp, float range) const {
    const Vec3 way = box.centre - lamp;
    const float nearest = length(way) - box.radius();
    if (nearest <= 0) return true;
    // A shadow volume is the box scaled away from the lamp, so testing its two ends is enough for each plane.
    const float grown = std::max(range / nearest, 1.0f);
    return std::ranges::all_of(planes, [&](const Vec4& plane) {
        const Vec3 n = xyz(plane);
        const float from_lamp = dot(n, way) + reach_of(box, n);
        return dot(n, lamp) + plane.w + std::max(from_lamp, from_lamp * grown) >= 0;
    });
}

bool Frustum::touches(Vec3 centre, float radius) const {
    return std::ranges::all_of(planes,
                               [&](const Vec4& plane) { return dot(xyz(plane), centre) + plane.w + radius >= 0; });
}

Frustum frustum_of(const Camera& camera, float aspect) {
    const Affine& p = camera.place;
    const Vec3 right = normalized(p.x), up = normalized(p.y), ahead = normalized(-p.z);
    const float y = std::tan(camera.vertical_angle / 2), x = y * aspect;
    const auto through = [](Vec3 normal, Vec3 point) {
        const Vec3 n = normalized(normal);
        return with_w(n, -dot(n, point));
    };
    return {{through(ahead * x + right, p.translation), through(ahead * x - right, p.translation),
             through(ahead * y + up, p.translation), through(ahead * y - up, p.translation),
             through(ahead, p.translation + ahead * camera.near), through(-ahead, p.translation + ahead * camera.far)}};
}

Hidden::Hidden(const Camera& camera) {
    for (const auto& bulk : camera.bulks) {
        if (!bulk) continue;
        const Affine scaled{bulk->place.x * bulk->half.x, bulk->place.y * bulk->half.y, bulk->place.z * bulk->half.z,
                            bulk->place.translation};
        const Affine from_world = inverse(scaled);
        const Vec3 eye = from_world.point(camera.place.translation);
        const bool inside = std::max({std::fabs(eye.x), std::fabs(eye.y), std::fabs(eye.z)}) <= 1;
        if (!inside) hiders_[count_++] = {from_world, eye};
    }
}

// The space behind a bulk is convex, so if it holds all corners of a box, it holds the box.
bool Hidden::holds(const Box& box) const {
    return std::any_of(hiders_.begin(), hiders_.begin() + static_cast<std::ptrdiff_t>(count_), [&](const Hider& hider) {
        for (unsigned corner = 0; corner < 8; ++corner) {
            Vec3 at = box.centre;
            for (unsigned axis = 0; axis < 3; ++axis) at += box.half[axis] * (corner >> axis & 1 ? 1.0f : -1.0f);
            const Vec3 way = hider.from_world.point(at) - hider.eye;
            float from = 0, to = 1;
            for (std::size_t axis = 0; axis < 3; ++axis) {
                const float one = (-1 - hider.eye[axis]) / way[axis], other = (1 - hider.eye[axis]) / way[axis];
                from = std::max(from, std::min(one, other));
                to = std::min(to, std::max(one, other));
            }
            if (!(from <= to)) return false;
        }
        return true;
    });
}

Mat4 clip_from_world(const Affine& place, float vertical_angle, float aspect, float near) {
    const Mat4 rows_from_the_top{{Vec4{1, 0, 0, 0}, Vec4{0, -1, 0, 0}, Vec4{0, 0, 1, 0}, Vec4{0, 0, 0, 1}}};
    return rows_from_the_top * perspective(vertical_angle, aspect, near) * matrix(inverse(place));
}

float opacity_at(const VisibleRange& range, float metres) {
    const auto ramp = [&](float from, float to) {
        return to > from ? std::clamp((metres - from) / (to - from), 0.0f, 1.0f) : metres >= to ? 1.0f : 0.0f;
    };
    return std::min(ramp(range.in_start, range.in_end), 1 - ramp(range.out_start, range.out_end));
}

}  // namespace engine::render

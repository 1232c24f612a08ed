#pragma once

#include <array>
#include <cmath>
#include <numbers>

#include "qv_base/vec.hpp"

// Maths for rendering. It may use libm: no match depends on it.
namespace engine {

using qv_base::Vec2;
using qv_base::Vec3;

inline constexpr float pi = std::numbers::pi_v<float>;
constexpr float radians(float degrees) { return degrees * (pi / 180.0f); }

struct Vec4 {
    float x = 0, y = 0, z = 0, w = 0;

    friend constexpr bool operator==(Vec4, Vec4) = default;
    friend constexpr Vec4 operator+(Vec4 a, Vec4 b) { return {a.x + b.x, a.y + b.y, a.z + b.z, a.w + b.w}; }
    friend constexpr Vec4 operator-(Vec4 a, Vec4 b) { return {a.x - b.x, a.y - b.y, a.z - b.z, a.w - b.w}; }
    friend constexpr Vec4 operator*(Vec4 a, float s) { return {a.x * s, a.y * s, a.z * s, a.w * s}; }
};

constexpr Vec3 xyz(Vec4 a) { return {a.x, a.y, a.z}; }
constexpr Vec4 with_w(Vec3 a, float w) { return {a.x, a.y, a.z, w}; }
inline Vec3 normalized(Vec3 a) {
    float l = length(a);
    return l > 0 ? a / l : a;
}

// A rotation; of unit length.
struct Quat {
    float x = 0, y = 0, z = 0, w = 1;

    friend constexpr bool operator==(Quat, Quat) = default;
    friend constexpr Quat operator*(Quat a, Quat b) {
        return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y - a.x * b.z + a.y * b.w + a.z * b.x,
                a.w * b.z + a.x * b.y - a.y * b.x + a.z * b.w, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
    }
};

constexpr Quat inverse(Quat q) { return {-q.x, -q.y, -q.z, q.w}; }
constexpr Vec3 rotate(Quat q, Vec3 v) {
    Vec3 u{q.x, q.y, q.z};
    Vec3 t = cross(u, v) * 2.0f;
    return v + t * q.w + cross(u, t);
}
inline Quat about_axis(Vec3 axis, float angle) {
    Vec3 a = normalized(axis) * std::sin(angle * 0.5f);
    return {a.x, a.y, a.z, std::cos(angle * 0.5f)};
}
Quat normalized(Quat q);
// Interpolates along the shorter way at a constant speed.
Quat slerp(Quat from, Quat to, float t);

// An affine map: where the three axes and the origin go.
struct Affine {
    Vec3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    Vec3 translation;

    friend constexpr bool operator==(const Affine&, const Affine&) = default;
    constexpr Vec3 vector(Vec3 v) const { return x * v.x + y * v.y + z * v.z; }
    constexpr Vec3 point(Vec3 p) const { return vector(p) + translation; }
    friend constexpr Affine operator*(const Affine& a, const Affine& b) {
        return {a.vector(b.x), a.vector(b.y), a.vector(b.z), a.point(b.translation)};
    }
};

Affine inverse(const Affine& a);

// Position, rotation and scale relative to a parent.
struct Transform {
    Vec3 translation;
    Quat rotation;
    Vec3 scale{1, 1, 1};

    friend constexpr bool operator==(const Transform&, const Transform&) = default;
    constexpr Affine affine() const {
        return {rotate(rotation, {scale.x, 0, 0}), rotate(rotation, {0, scale.y, 0}), rotate(rotation, {0, 0, scale.z}),
                translation};
    }
};

// Stands at `eye` and looks along -z at `target`.
Transform looking_at(Vec3 eye, Vec3 target, Vec3 up = {0, 1, 0});
Quat rotation_of(const Affine& a);

// Column-major, as in shaders.
struct Mat4 {
    std::array<Vec4, 4> columns{Vec4{1, 0, 0, 0}, Vec4{0, 1, 0, 0}, Vec4{0, 0, 1, 0}, Vec4{0, 0, 0, 1}};

    friend constexpr bool operator==(const Mat4&, const Mat4&) = default;
    constexpr Vec4 operator*(Vec4 v) const {
        return columns[0] * v.x + columns[1] * v.y + columns[2] * v.z + columns[3] * v.w;
    }
    friend constexpr Mat4 operator*(const Mat4& a, const Mat4& b) {
        return {{a * b.columns[0], a * b.columns[1], a * b.columns[2], a * b.columns[3]}};
    }
};

constexpr Mat4 matrix(const Affine& a) {
    return {{with_w(a.x, 0), with_w(a.y, 0), with_w(a.z, 0), with_w(a.translation, 1)}};
}
Mat4 inverse(const Mat4& m);
// Reversed depth: 1 at `near`, 0 at infinity; x and y in -1..1, y up. The view looks along -z.
Mat4 perspective(float vertical_angle, float aspect, float near);

}  // namespace engine

#include "engine/math.hpp"

#include <algorithm>

namespace engine {

Quat normalized(Quat q) {
    float l = std::sqrt(q.x * q.x + q.y * q.y + q.z * q.z + q.w * q.w);
    return l > 0 ? Quat{q.x / l, q.y / l, q.z / l, q.w / l} : Quat{};
}

Quat slerp(Quat from, Quat to, float t) {
    float cosine = from.x * to.x + from.y * to.y + from.z * to.z + from.w * to.w;
    float sign = cosine < 0 ? -1.0f : 1.0f;
    cosine = std::min(cosine * sign, 1.0f);
    float a = 1 - t, b = t;
    // Close rotations: linear interpolation is as good, and doesn't divide by a sine near 0.
    if (cosine < 0.9995f) {
        float angle = std::acos(cosine);
        a = std::sin(a * angle) / std::sin(angle);
        b = std::sin(b * angle) / std::sin(angle);
    }
    b *= sign;
    return normalized(Quat{from.x * a + to.x * b, from.y * a + to.y * b, from.z * a + to.z * b, from.w * a + to.w * b});
}

Affine inverse(const Affine& a) {
    float determinant = dot(a.x, cross(a.y, a.z));
    Vec3 row_x = cross(a.y, a.z) / determinant, row_y = cross(a.z, a.x) / determinant,
         row_z = cross(a.x, a.y) / determinant;
    Affine out{{row_x.x, row_y.x, row_z.x}, {row_x.y, row_y.y, row_z.y}, {row_x.z, row_y.z, row_z.z}, {}};
    out.translation = -out.vector(a.translation);
    return out;
}

Quat rotation_of(const Affine& a) {
    Vec3 x = normalized(a.x), y = normalized(a.y), z = normalized(a.z);
    float trace = x.x + y.y + z.z;
    if (trace > 0) {
        float s = std::sqrt(trace + 1) * 2;
        return {(y.z - z.y) / s, (z.x - x.z) / s, (x.y - y.x) / s, s / 4};
    }
    if (x.x > y.y && x.x > z.z) {
        float s = std::sqrt(1 + x.x - y.y - z.z) * 2;
        return {s / 4, (y.x + x.y) / s, (z.x + x.z) / s, (y.z - z.y) / s};
    }
    if (y.y > z.z) {
        float s = std::sqrt(1 + y.y - x.x - z.z) * 2;
        return {(y.x + x.y) / s, s / 4, (z.y + y.z) / s, (z.x - x.z) / s};
    }
    float s = std::sqrt(1 + z.z - x.x - y.y) * 2;
    return {(z.x + x.z) / s, (z.y + y.z) / s, s / 4, (x.y - y.x) / s};
}

Transform looking_at(Vec3 eye, Vec3 target, Vec3 up) {
    Vec3 back = normalized(eye - target);
    Vec3 right = cross(up, back);
    // Straight up or down: any right vector will do.
    if (length(right) < 1e-6f) right = cross(std::abs(back.x) < 0.9f ? Vec3{1, 0, 0} : Vec3{0, 0, 1}, back);
    right = normalized(right);
    return {eye, rotation_of({right, cross(back, right), back, {}}), {1, 1, 1}};
}

Mat4 inverse(const Mat4& m) {
    auto at = [&](int column, int row) {
        const Vec4& c = m.columns[static_cast<std::size_t>(column)];
        return row == 0 ? c.x : row == 1 ? c.y : row == 2 ? c.z : c.w;
    };
    // The minors of the upper and the lower two rows.
    auto upper = [&](int i, int j) { return at(i, 0) * at(j, 1) - at(j, 0) * at(i, 1); };
    auto lower = [&](int i, int j) { return at(i, 2) * at(j, 3) - at(j, 2) * at(i, 3); };
    float s0 = upper(0, 1), s1 = upper(0, 2), s2 = upper(0, 3), s3 = upper(1, 2), s4 = upper(1, 3), s5 = upper(2, 3);
    float c0 = lower(0, 1), c1 = lower(0, 2), c2 = lower(0, 3), c3 = lower(1, 2), c4 = lower(1, 3), c5 = lower(2, 3);
    float d = 1 / (s0 * c5 - s1 * c4 + s2 * c3 + s3 * c2 - s4 * c1 + s5 * c0);
    Mat4 out;
    out.columns[0] =
        Vec4{at(1, 1) * c5 - at(2, 1) * c4 + at(3, 1) * c3, -at(0, 1) * c5 + at(2, 1) * c2 - at(3, 1) * c1,
             at(0, 1) * c4 - at(1, 1) * c2 + at(3, 1) * c0, -at(0, 1) * c3 + at(1, 1) * c1 - at(2, 1) * c0} *
        d;
    out.columns[1] =
        Vec4{-at(1, 0) * c5 + at(2, 0) * c4 - at(3, 0) * c3, at(0, 0) * c5 - at(2, 0) * c2 + at(3, 0) * c1,
             -at(0, 0) * c4 + at(1, 0) * c2 - at(3, 0) * c0, at(0, 0) * c3 - at(1, 0) * c1 + at(2, 0) * c0} *
        d;
    out.columns[2] =
        Vec4{at(1, 3) * s5 - at(2, 3) * s4 + at(3, 3) * s3, -at(0, 3) * s5 + at(2, 3) * s2 - at(3, 3) * s1,
             at(0, 3) * s4 - at(1, 3) * s2 + at(3, 3) * s0, -at(0, 3) * s3 + at(1, 3) * s1 - at(2, 3) * s0} *
        d;
    out.columns[3] =
        Vec4{-at(1, 2) * s5 + at(2, 2) * s4 - at(3, 2) * s3, at(0, 2) * s5 - at(2, 2) * s2 + at(3, 2) * s1,
             -at(0, 2) * s4 + at(1, 2) * s2 - at(3, 2) * s0, at(0, 2) * s3 - at(1, 2) * s1 + at(2, 2) * s0} *
        d;
    return out;
}

Mat4 perspective(float vertical_angle, float aspect, float near) {
    float f = 1 / std::tan(vertical_angle * 0.5f);
    return {{Vec4{f / aspect, 0, 0, 0}, Vec4{0, f, 0, 0}, Vec4{0, 0, 0, -1}, Vec4{0, 0, near, 0}}};
}

}  // namespace engine

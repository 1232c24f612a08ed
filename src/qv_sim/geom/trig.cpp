#include "qv_sim/geom/trig.hpp"

#include <algorithm>
#include <cmath>
#include <limits>

#include "qv_base/numbers.hpp"

namespace qv_sim::geom {
namespace {

// The largest absolute coordinate; NaN when one is not finite.
float largest(Vec3 v) {
    if (!qv_base::is_finite(v)) return std::numeric_limits<float>::quiet_NaN();
    return std::max(std::abs(v.x), std::max(std::abs(v.y), std::abs(v.z)));
}

bool has_direction(Vec3 v) { return largest(v) > 0; }

// For a vector that has a direction.
Vec3 unit(Vec3 v, float largest) {
    const Vec3 scaled = v / largest;
    return scaled / length(scaled);
}
Vec3 unit(Vec3 v) { return unit(v, largest(v)); }

Vec3 least_aligned_axis(Vec3 v) {
    const float x = std::abs(v.x), y = std::abs(v.y), z = std::abs(v.z);
    if (x <= y && x <= z) return {1, 0, 0};
    if (z < y) return {0, 0, 1};
    return {0, 1, 0};
}

Vec3 reflected(Vec3 v, Vec3 normal) { return v - normal * (2 * dot(v, normal) / dot(normal, normal)); }

}  // namespace

SinCos sin_cos_deg(float degrees) {
    constexpr float nan = std::numeric_limits<float>::quiet_NaN();
    if (!std::isfinite(degrees)) return {nan, nan};

    double turned = std::fmod(static_cast<double>(degrees), 360.0);
    if (turned < 0) turned += 360.0;
    const double quarter = qv_base::round_half_away(turned / 90.0);
    const double x = ((-90.0 * quarter) + turned) * 0.017453292519943295;
    const double square = x * x;

    double term = -0.5 * square;
    double cosine = 1.0 + term;
    for (int n = 4; n <= 18; n += 2) {
        term = term * square / static_cast<double>(-(n - 1) * n);
        cosine += term;
    }
    term = (square * x) / -6.0;
    double sine = term + (x + 0.0);
    for (int n = 5; n <= 19; n += 2) {
        term = term * square / static_cast<double>(-(n - 1) * n);
        sine += term;
    }

    const auto s = static_cast<float>(sine);
    const auto c = static_cast<float>(cosine);
    switch (static_cast<int>(quarter) % 4) {
        case 0: return {s, c};
        case 1: return {c, -s};
        case 2: return {-s, -c};
        default: return {-c, s};
    }
}

std::optional<Vec3> normalised(Vec3 v) {
    const float size = largest(v);
    if (!(size > 0)) return std::nullopt;
    return unit(v, size);
}

Frame frame_basis(Vec3 up, Vec3 hint) {
    const Vec3 n = normalised(up).value_or(Vec3{0, 1, 0});
    const auto flat = [n](Vec3 v) { return v - n * dot(n, v); };

    if (const auto ahead = normalised(hint)) {
        const Vec3 pressed = flat(*ahead);
        if (const float size = largest(pressed); size > 1e-5f) {
            const Vec3 forward = unit(pressed, size);
            return {forward, cross(forward, n)};
        }
    }
    const Vec3 axis = least_aligned_axis(n);
    const Vec3 forward = normalised(flat(axis)).value_or(axis);
    return {forward, cross(forward, n)};
}

Vec3 rotation_between(Vec3 from, Vec3 to, Vec3 v) {
    if (from == to || !has_direction(from) || !has_direction(to)) return v;
    const Vec3 a = unit(from), b = unit(to);
    if (a == b) return v;
    if (largest(v) > 0x1p60f) return rotation_between(from, to, v * 0x1p-64f) * 0x1p64f;

    const Vec3 halfway = a + b;
    if (dot(halfway, halfway) > 1e-12f) return reflected(reflected(v, a), halfway);

    // Opposite directions: half a turn about any axis across them.
    const Vec3 axis = least_aligned_axis(a);
    const Vec3 across = axis - a * dot(axis, a);
    const Vec3 about = normalised(across).value_or(across);
    return about * (2 * dot(v, about)) - v;
}

}  // namespace qv_sim::geom

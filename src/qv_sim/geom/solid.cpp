#include "qv_sim/geom/solid.hpp"

#include <algorithm>
#include <cmath>

#include "qv_sim/geom/chord.hpp"

namespace qv_sim::geom {
namespace {

Vec3 turn(const PlaneTurn& turn, Vec3 v) {
    const float a = v[turn.a], b = v[turn.b];
    v[turn.a] = a * turn.cos - b * turn.sin;
    v[turn.b] = a * turn.sin + b * turn.cos;
    return v;
}

Vec3 undo(const PlaneTurn& turn, Vec3 v) {
    const float a = v[turn.a], b = v[turn.b];
    v[turn.a] = a * turn.cos + b * turn.sin;
    v[turn.b] = b * turn.cos - a * turn.sin;
    return v;
}

Vec3 axis_vector(std::size_t axis, float sign) {
    Vec3 v;
    v[axis] = sign < 0 ? -1.0f : 1.0f;
    return v;
}

std::size_t largest_axis(Vec3 v) {
    const float x = std::abs(v.x), y = std::abs(v.y), z = std::abs(v.z);
    return z > std::max(x, y) ? 2 : y > x ? 1 : 0;
}

// The unit vector along v, which is `size` long; an axis when v is too short to tell.
Vec3 direction(Vec3 v, float size) {
    if (size > 1e-6f) return v / size;
    const std::size_t axis = largest_axis(v);
    return axis_vector(axis, v[axis]);
}

// Below, points and directions are relative to the middle of the solid, its turn undone.

Nearest nearest_on_box(Vec3 half, Vec3 p) {
    const Vec3 over{std::abs(p.x) - half.x, std::abs(p.y) - half.y, std::abs(p.z) - half.z};
    const float most = std::max(over.x, std::max(over.y, over.z));
    if (most <= 0) {
        const std::size_t axis = over.x == most ? 0 : over.y == most ? 1 : 2;
        return {most, axis_vector(axis, p[axis])};
    }
    const Vec3 out{over.x > 0 ? std::copysign(over.x, p.x) : 0, over.y > 0 ? std::copysign(over.y, p.y) : 0,
                   over.z > 0 ? std::copysign(over.z, p.z) : 0};
    const float distance = length(out);
    return {distance, direction(out, distance)};
}

Nearest nearest_on_ball(float radius, Vec3 p) {
    const float distance = length(p);
    return {distance - radius, direction(p, distance)};
}

Nearest nearest_on_cylinder(std::size_t axis, Vec3 half, Vec3 p) {
    Vec3 across = p;
    across[axis] = 0;
    const float off_axis = length(across);
    const float past_side = off_axis - half[(axis + 1) % 3];
    const float past_end = std::abs(p[axis]) - half[axis];
    const auto sideways = [&] { return off_axis > 1e-6f ? across / off_axis : axis_vector((axis + 1) % 3, 1); };
    if (past_side <= 0 || past_end <= 0) {
        if (past_end > past_side) return {past_end, axis_vector(axis, p[axis])};
        return {past_side, sideways()};
    }
    const Vec3 out = sideways() * past_side + axis_vector(axis, p[axis]) * past_end;
    const float distance = length(out);
    return {distance, direction(out, distance)};
}

Nearest nearest_unturned(const Solid& solid, Vec3 p) {
    switch (solid.form) {
        case Form::Ball: return nearest_on_ball(solid.half.x, p);
        case Form::Cylinder: return nearest_on_cylinder(solid.axis, solid.half, p);
        default: return nearest_on_box(solid.half, p);
    }
}

bool is_turned(const Solid& solid) { return solid.turn.sin != 0; }

// The part of a ray that is inside; `entry` is the surface normal where it enters.
struct Stretch {
    float from = 0, to = 0;
    Vec3 entry;

    bool cut(float start, float end, Vec3 normal) {
        if (start > from) {
            from = start;
            entry = normal;
        }
        to = std::min(to, end);
        return from <= to;
    }
};

bool cut_slab(Stretch& stretch, std::size_t axis, float half, Vec3 origin, Vec3 direction) {
    const float o = origin[axis], d = direction[axis];
    if (d == 0) return std::abs(o) <= half;
    const float side = d < 0 ? 1.0f : -1.0f;  // the ray enters through the side that faces it
    return stretch.cut((side * half - o) / d, (-side * half - o) / d, axis_vector(axis, side));
}

bool cut_round(Stretch& stretch, float radius, Vec3 origin, Vec3 direction) {
    const auto inside = chord(origin, direction, radius);
    return inside && stretch.cut(inside->from, inside->to, (origin + direction * inside->from) / radius);
}

bool cut_solid(Stretch& stretch, const Solid& solid, Vec3 origin, Vec3 direction) {
    switch (solid.form) {
        case Form::Ball: return cut_round(stretch, solid.half.x, origin, direction);
        case Form::Cylinder: {
            if (!cut_slab(stretch, solid.axis, solid.half[solid.axis], origin, direction)) return false;
            origin[solid.axis] = direction[solid.axis] = 0;
            return cut_round(stretch, solid.half[(solid.axis + 1u) % 3], origin, direction);
        }
        default:
            return cut_slab(stretch, 0, solid.half.x, origin, direction) &&
                   cut_slab(stretch, 1, solid.half.y, origin, direction) &&
                   cut_slab(stretch, 2, solid.half.z, origin, direction);
    }
}

}  // namespace

Box bounds(const Solid& solid) {
    Vec3 half = solid.half;
    if (is_turned(solid) && solid.form != Form::Ball) {
        const auto& [cos, sin, a, b] = solid.turn;
        half[a] = solid.half[a] * std::abs(cos) + solid.half[b] * std::abs(sin);
        half[b] = solid.half[a] * std::abs(sin) + solid.half[b] * std::abs(cos);
    }
    return {solid.center - half, solid.center + half};
}

Footprint footprint(const Solid& solid) {
    const Vec2 center{solid.center.x, solid.center.y};
    if (solid.form == Form::Ball || (solid.form == Form::Cylinder && solid.axis == 2))
        return Disc{center, solid.half.x};
    const auto [min, max] = bounds(solid);
    return Rect{{min.x, min.y}, {max.x, max.y}};
}

Nearest nearest(const Solid& solid, Vec3 point) {
    point -= solid.center;
    if (!is_turned(solid)) return nearest_unturned(solid, point);
    Nearest found = nearest_unturned(solid, undo(solid.turn, point));
    found.away = turn(solid.turn, found.away);
    return found;
}

Nearest nearest(const Solid& solid, Vec3 from, Vec3 to) {
    const Vec3 along = to - from;
    const std::size_t axis = largest_axis(along);
    Vec3 aslant = along;
    aslant[axis] = 0;
    const bool turns_axis = is_turned(solid) && (solid.turn.a == axis || solid.turn.b == axis);
    if (aslant == Vec3{} && !turns_axis) {
        // Along an axis of the solid, the point beside its middle is the nearest.
        Vec3 beside = from;
        beside[axis] = std::clamp(solid.center[axis], std::min(from[axis], to[axis]), std::max(from[axis], to[axis]));
        return nearest(solid, beside);
    }
    // The distance to a convex solid has a single minimum along a line, which a ternary search finds.
    float low = 0, high = 1;
    for (int round = 0; round < 24; ++round) {
        const float third = (high - low) / 3;
        const float left = low + third, right = high - third;
        if (nearest(solid, from + along * left).distance <= nearest(solid, from + along * right).distance)
            high = right;
        else
            low = left;
    }
    return nearest(solid, from + along * ((low + high) / 2));
}

std::optional<RayHit> cast(const Solid& solid, Vec3 origin, Vec3 direction, float length) {
    origin -= solid.center;
    const bool is_turned_solid = is_turned(solid) && solid.form != Form::Ball;
    if (is_turned_solid) {
        origin = undo(solid.turn, origin);
        direction = undo(solid.turn, direction);
    }
    Stretch inside{0, length, {}};
    if (!cut_solid(inside, solid, origin, direction)) return std::nullopt;
    Vec3 normal = inside.from > 0 ? inside.entry : nearest_unturned(solid, origin).away;
    if (is_turned_solid) normal = turn(solid.turn, normal);
    return RayHit{inside.from, normal};
}

}  // namespace qv_sim::geom

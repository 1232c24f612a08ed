#include "qv_sim/arena/walls.hpp"

#include <algorithm>
#include <cmath>
#include <limits>

#include "qv_sim/config/arena.hpp"

namespace qv_sim::arena {
namespace {

constexpr float infinity = std::numeric_limits<float>::infinity();
constexpr float sqrt_half = 0.70710677f;  // 1 / √2
constexpr float sqrt_sixth = 0.4082483f;  // 1 / √6

float sign_of(float x) { return x < 0 ? -1.0f : 1.0f; }

Vec3 axis_vector(std::size_t axis, float sign) {
    Vec3 v;
    v[axis] = sign;
    return v;
}

// The middle of the gate that a place along a wall belongs to, on its own half of the face.
float gate_near(const Walls& walls, float place) {
    const float size = walls.shape.room_size;
    const float rooms = std::abs(place) / size + (walls.shape.size % 2 == 0 ? 0.0f : 0.5f);
    const float last = static_cast<float>(walls.gate_count - 1);
    return std::copysign(walls.gates[static_cast<std::size_t>(rooms < last ? rooms : last)], place);
}

struct Ray {
    Vec3 origin, direction;
    float top = 0;  // walls block it up to this height
    Vec3 at(float distance) const { return origin + direction * distance; }
};

// The part of a ray that is inside something; `entry` is the outward normal of the side where it enters.
struct Stretch {
    float from = 0, to = 0;
    Vec3 entry;

    // Keeps the part where start + step · distance <= limit. Returns false when nothing is left.
    bool cut(float start, float step, float limit, Vec3 outwards) {
        if (step == 0) return start <= limit;
        const float crossing = (limit - start) / step;
        if (step > 0) {
            to = std::min(to, crossing);
        } else if (crossing > from) {
            from = crossing;
            entry = outwards;
        }
        return from <= to;
    }
};

// Where a ray that is in a gate at `distance` leaves it along `axis`; none when it is in no gate there.
std::optional<float> gate_exit(const Walls& walls, const Ray& ray, std::size_t axis, float distance) {
    const float place = ray.origin[axis] + ray.direction[axis] * distance;
    const float gate = gate_near(walls, place);
    if (!(std::abs(place - gate) < walls.gate_half)) return std::nullopt;
    const float step = ray.direction[axis];
    if (step == 0) return infinity;
    const float exit = (gate + std::copysign(walls.gate_half, step) - ray.origin[axis]) / step;
    return std::max(exit, distance) + 1e-5f;
}

// Finds solid wall in the part of a ray that is between the faces of a wall. Its gates lie along `gate_axes`.
template <std::size_t count>
std::optional<WallHit> first_solid_part(const Walls& walls, const Ray& ray, const Stretch& stretch, WallKind kind,
                                        const std::size_t (&gate_axes)[count]) {
    WallHit hit{stretch.from, stretch.entry, kind};
    for (int gates = 0; gates < 40; ++gates) {
        const auto low =
            geom::cast_at_height(walls.shape, ray.top, ray.origin, ray.direction, hit.distance, stretch.to);
        if (!low) return std::nullopt;
        if (*low > hit.distance) hit = {*low, geom::up_at(walls.shape, ray.at(*low)), kind};
        bool in_gate = false;
        for (const std::size_t axis : gate_axes)
            if (const auto exit = gate_exit(walls, ray, axis, hit.distance)) {
                hit = {*exit, axis_vector(axis, -sign_of(ray.direction[axis])), kind};
                in_gate = true;
                break;
            }
        if (!in_gate) return hit;
        if (!(hit.distance <= stretch.to)) return std::nullopt;
    }
    return std::nullopt;
}

void keep_nearer(std::optional<WallHit>& best, const std::optional<WallHit>& hit) {
    if (hit && (!best || hit->distance < best->distance)) best = hit;
}

void cast_at_seams(const Walls& walls, const Ray& ray, std::size_t axis, float length, std::optional<WallHit>& best) {
    const float start = ray.origin[axis], step = ray.direction[axis], end = start + step * length;
    const float low = std::min(start, end) - wall_half_thickness, high = std::max(start, end) + wall_half_thickness;
    for (int k = 1; k < walls.shape.size; ++k) {
        const float middle = geom::cut(walls.shape, k);
        if (middle < low || middle > high) continue;
        Stretch inside{0, best ? best->distance : length, {}};
        if (!inside.cut(start, step, middle + wall_half_thickness, axis_vector(axis, 1))) continue;
        if (!inside.cut(-start, -step, wall_half_thickness - middle, axis_vector(axis, -1))) continue;
        keep_nearer(best, first_solid_part(walls, ray, inside, WallKind::Seam, {(axis + 1) % 3, (axis + 2) % 3}));
    }
}

// The fence over the Cube's edge along `axis`, between the sides `b_sign` and `c_sign` of the two other axes.
void cast_at_fence(const Walls& walls, const Ray& ray, std::size_t axis, float b_sign, float c_sign, float length,
                   std::optional<WallHit>& best) {
    const std::size_t b = (axis + 1) % 3, c = (axis + 2) % 3;
    const Vec3 to_b = axis_vector(b, b_sign), to_c = axis_vector(c, c_sign);
    const Vec3 across = (to_b - to_c) * sqrt_half;
    Stretch inside{0, best ? best->distance : length, {}};
    const auto cut = [&](Vec3 outwards, float limit) {
        return inside.cut(dot(ray.origin, outwards), dot(ray.direction, outwards), limit, outwards);
    };
    if (!cut(across, wall_half_thickness) || !cut(-across, wall_half_thickness)) return;
    if (!cut((to_b + to_c) * -sqrt_half, -2 * sqrt_half * walls.shape.flat_half)) return;
    for (const float end : {1.0f, -1.0f})
        if (!cut((axis_vector(axis, 2 * end) - to_b - to_c) * sqrt_sixth, 0)) return;
    keep_nearer(best, first_solid_part(walls, ray, inside, WallKind::Fence, {axis}));
}

// The distance from a point to a wall, found from how far the point is past each of the wall's sides.
struct Distances {
    float outside = 0;  // squared
    Vec3 out;
    float deepest = -infinity;
    Vec3 nearest_way_out;

    void side(float past, Vec3 outwards) {
        if (past > 0) {
            outside += past * past;
            out += outwards * past;
        }
        if (past > deepest) {
            deepest = past;
            nearest_way_out = outwards;
        }
    }
    WallHit result(WallKind kind) const {
        if (outside <= 0) return {deepest, nearest_way_out, kind};
        return {std::sqrt(outside), out / length(out), kind};
    }
};

// Adds the side that the nearest gate cuts into a wall. Far from the gate it has no effect.
void add_gate_side(const Walls& walls, Distances& distances, std::size_t axis, float place) {
    const float gate = gate_near(walls, place);
    distances.side(walls.gate_half - std::abs(place - gate), axis_vector(axis, -sign_of(place - gate)));
}

}  // namespace

Walls make_walls(const geom::Shape& shape, const config::ArenaConfig& config) {
    Walls walls{shape, config.wall_height, config.gate_width / 2, {}, static_cast<std::uint8_t>((shape.size + 1) / 2)};
    const bool middle_room = shape.size % 2 != 0;
    for (std::size_t i = 0; i < walls.gate_count; ++i) {
        const float start = (static_cast<float>(i) - (middle_room ? 0.5f : 0.0f)) * shape.room_size;
        walls.gates[i] = middle_room && i == 0 ? 0 : start + config.gate_center_offset;
    }
    return walls;
}

std::optional<WallHit> cast_at_walls(const Walls& walls, const LineRules& rules, Vec3 origin, Vec3 direction,
                                     float length, Find find) {
    const Ray ray{origin, direction, rules.endless_walls ? infinity : walls.height};
    std::optional<WallHit> best;
    for (std::size_t axis = 0; axis < 3; ++axis) {
        cast_at_seams(walls, ray, axis, length, best);
        if (best && find == Find::Any) return best;
    }

    // A fence stands where two coordinates leave the flat box.
    constexpr std::array signs{1.0f, -1.0f};
    const Vec3 end = ray.at(length);
    const float edge = walls.shape.flat_half;
    std::array<std::array<bool, 2>, 3> leaves{};  // by axis and side
    for (std::size_t axis = 0; axis < 3; ++axis)
        leaves[axis] = {std::max(origin[axis], end[axis]) > edge, std::max(-origin[axis], -end[axis]) > edge};
    for (std::size_t axis = 0; axis < 3; ++axis)
        for (std::size_t b = 0; b < 2; ++b)
            for (std::size_t c = 0; c < 2; ++c)
                if (leaves[(axis + 1) % 3][b] && leaves[(axis + 2) % 3][c])
                    cast_at_fence(walls, ray, axis, signs[b], signs[c], length, best);
    if (best && best->normal == Vec3{})  // the ray starts inside
        if (const auto around = nearest_wall(walls, origin, infinity)) best->normal = around->normal;
    return best;
}

// Shots fly over walls, but bodies never get over them, however high they jump: here walls have no top.
std::optional<WallHit> nearest_wall(const Walls& walls, Vec3 point, float reach) {
    const auto& shape = walls.shape;
    std::optional<WallHit> best;
    const auto consider = [&](const Distances& distances, WallKind kind) {
        const WallHit found = distances.result(kind);
        if (found.distance < reach && (!best || found.distance < best->distance)) best = found;
    };

    for (std::size_t axis = 0; axis < 3; ++axis) {
        const int layer = geom::layer_at(shape, point[axis]);
        for (const int k : {layer, layer + 1}) {
            if (k < 1 || k >= shape.size) continue;
            const float off = point[axis] - geom::cut(shape, k);
            if (!(std::abs(off) - wall_half_thickness < reach)) continue;
            const std::size_t b = (axis + 1) % 3, c = (axis + 2) % 3;
            const std::size_t along = std::abs(point[b]) < std::abs(point[c]) ? b : c;
            Distances distances;
            distances.side(std::abs(off) - wall_half_thickness, axis_vector(axis, sign_of(off)));
            add_gate_side(walls, distances, along, point[along]);
            consider(distances, WallKind::Seam);
        }
    }
    for (std::size_t axis = 0; axis < 3; ++axis) {
        const std::size_t b = (axis + 1) % 3, c = (axis + 2) % 3;
        const float over_b = std::abs(point[b]), over_c = std::abs(point[c]), along = std::abs(point[axis]);
        if (over_b < shape.flat_half || over_c < shape.flat_half) continue;
        const float off = (over_b - over_c) * sqrt_half;
        if (!(std::abs(off) - wall_half_thickness < reach)) continue;
        const Vec3 to_b = axis_vector(b, sign_of(point[b])), to_c = axis_vector(c, sign_of(point[c]));
        Distances distances;
        distances.side(std::abs(off) - wall_half_thickness, (to_b - to_c) * (sqrt_half * sign_of(off)));
        distances.side((2 * along - over_b - over_c) * sqrt_sixth,
                       (axis_vector(axis, 2 * sign_of(point[axis])) - to_b - to_c) * sqrt_sixth);
        add_gate_side(walls, distances, axis, point[axis]);
        consider(distances, WallKind::Fence);
    }
    return best;
}

}  // namespace qv_sim::arena

#include <algorithm>
#include <cmath>

#include "qv_sim/arena/arena.hpp"

namespace qv_sim::arena {
namespace {

constexpr float touch = 1e-3f;       // how far two things may overlap and still only touch
constexpr float least_step = 0.02f;  // while the ball slides along something

std::optional<Hit> nearest_veil(const Site& site, Vec3 point, float reach) {
    if (!site.veils) return std::nullopt;
    std::optional<Hit> best;
    for (const int k : {site.veils.low, site.veils.high}) {
        const float off = point[site.veils.axis] - geom::cut(site.arena.shape, k);
        if (!(std::abs(off) < (best ? best->distance : reach))) continue;
        Vec3 away;
        away[site.veils.axis] = off < 0 ? -1.0f : 1.0f;
        best = {std::abs(off), away, Obstacle::Veil};
    }
    return best;
}

std::optional<Hit> nearest_thing(const Site& site, Vec3 point, float reach, bool props) {
    std::optional<Hit> best;
    const auto floor = geom::nearest_floor(site.arena.shape, point);
    if (floor.height < reach) best = {floor.height, floor.up, Obstacle::Floor};
    const auto within = [&] { return best ? best->distance : reach; };
    if (const auto veil = nearest_veil(site, point, within())) best = veil;
    if (const auto solid = nearest_obstacle(site, point, point, within(), props)) best = solid;
    return best;
}

}  // namespace

std::optional<Hit> sweep_sphere(const Site& site, Vec3 from, Vec3 to, float radius, bool props) {
    const float length = distance(from, to);
    if (!std::isfinite(length)) return std::nullopt;
    const Vec3 direction = length > 0 ? (to - from) / length : Vec3{};
    // The ball can move as far as the nearest thing is away without another test.
    for (float moved = 0;;) {
        const float ahead = length - moved;
        auto near = nearest_thing(site, from + direction * moved, radius + ahead + touch, props);
        if (!near) return std::nullopt;
        const float gap = near->distance - radius;
        const bool approaches = dot(direction, near->normal) < -touch;
        if (gap < -touch || (gap < touch && approaches)) {
            near->distance = moved;
            return near;
        }
        if (moved >= length) return std::nullopt;
        moved = std::min(moved + std::max(gap, least_step), length);
    }
}

bool can_stand(const Site& site, Vec3 feet, Body body) {
    const Vec3 up = geom::up_at(site.arena.shape, feet);
    const Vec3 low = feet + up * body.radius, high = feet + up * (body.height - body.radius);
    // On a flat floor one test is nearly always enough.
    const bool flat = std::abs(up.x) + std::abs(up.y) + std::abs(up.z) == 1;
    if (flat && !site.veils && geom::height_at(site.arena.shape, low) > body.radius - touch / 2) {
        const auto near = nearest_obstacle(site, low, high, body.radius + 2 * touch);
        if (!near) return true;
        if (near->distance < body.radius - 2 * least_step) return false;
    }
    return !sweep_sphere(site, low, high, body.radius);
}

std::optional<Vec3> settle_point(const Site& site, qv_cube::Room room, Vec3 point) {
    if (!qv_base::is_finite(point)) return std::nullopt;
    auto floor = geom::nearest_floor(site.arena.shape, point);
    if (floor.height < 0) {
        point = floor.point;
        floor = geom::nearest_floor(site.arena.shape, point);
    }
    if (room_under(site, point) != room) return std::nullopt;
    const Site still{site.arena, site.cube};
    const Vec3 start = point + floor.up * 0.1f;
    if (sweep_sphere(still, start, start, 0)) return std::nullopt;
    const auto ground = cast_ray(still, For::Throw, start, -floor.up, 200);
    if (!ground) return std::nullopt;
    return start - floor.up * ground->distance;
}

}  // namespace qv_sim::arena

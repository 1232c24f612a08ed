#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "qv_sim/arena/arena.hpp"
#include "qv_sim/geom/turned.hpp"

namespace qv_sim::arena {
namespace {

constexpr float infinity = std::numeric_limits<float>::infinity();

// Calls `visit(block, orientation, enters)` for the blocks whose cells a ray runs through, the nearest first, until it
// returns false. Outer cells extend outwards without limit.
template <class Visit>
void walk_blocks(const Site& site, Vec3 origin, Vec3 direction, float length, const Visit& visit) {
    const geom::Shape& shape = site.arena.shape;
    qv_cube::Cell cell;
    std::array<float, 3> next{};  // where the ray leaves the layer, by axis
    const auto leaves = [&](std::size_t axis) {
        const float step = direction[axis];
        const int cut = cell[axis] + (step > 0 ? 1 : 0);
        if (step == 0 || cut < 1 || cut >= shape.size) return infinity;
        return (geom::cut(shape, cut) - origin[axis]) / step;
    };
    for (std::size_t axis = 0; axis < 3; ++axis) {
        cell[axis] = geom::layer_at(shape, origin[axis]);
        next[axis] = leaves(axis);
    }
    for (float enters = 0; enters <= length;) {
        if (const auto block = qv_cube::block_at(site.cube, cell))
            if (!visit(*block, site.cube.orientations[*block], enters)) return;
        const std::size_t axis = next[2] < std::min(next[0], next[1]) ? 2 : next[1] < next[0] ? 1 : 0;
        if (next[axis] == infinity) return;
        enters = next[axis];
        cell[axis] = static_cast<std::uint8_t>(cell[axis] + (direction[axis] > 0 ? 1 : -1));
        next[axis] = leaves(axis);
    }
}

Hit in_world(qv_cube::Orientation orientation, const SolidHit& hit) {
    const auto& [solid, material, room, piece] = *hit.solid;
    return {hit.distance, geom::turned(orientation, hit.normal), Obstacle::Prop, material, room, piece};
}

std::optional<Hit> cast_at_props(const Site& site, Vec3 origin, Vec3 direction, float length, Find find) {
    std::optional<Hit> best;
    walk_blocks(site, origin, direction, length,
                [&](std::size_t block, qv_cube::Orientation orientation, float enters) {
                    if (best && best->distance < enters) return false;
                    const auto hit =
                        cast_at_solids(site.arena.blocks[block], geom::turned_back(orientation, origin),
                                       geom::turned_back(orientation, direction), best ? best->distance : length, find);
                    if (hit && (!best || hit->distance < best->distance)) best = in_world(orientation, *hit);
                    return !best || find == Find::Nearest;
                });
    return best;
}

std::optional<Hit> cast_at_veils(const Site& site, Vec3 origin, Vec3 direction, float length) {
    const std::size_t axis = site.veils.axis;
    if (!site.veils || direction[axis] == 0) return std::nullopt;
    std::optional<Hit> best;
    for (const int k : {site.veils.low, site.veils.high}) {
        const float off = origin[axis] - geom::cut(site.arena.shape, k);
        const float distance = -off / direction[axis];
        if (!(distance >= 0 && distance <= length) || (best && best->distance <= distance)) continue;
        Vec3 normal;
        normal[axis] = direction[axis] > 0 ? -1.0f : 1.0f;
        best = {distance, normal, Obstacle::Veil};
    }
    return best;
}

Obstacle obstacle(WallKind kind) { return kind == WallKind::Seam ? Obstacle::SeamWall : Obstacle::Fence; }

// Everything but the floor.
std::optional<Hit> cast_above_floor(const Site& site, const LineRules& rules, Vec3 origin, Vec3 direction, float length,
                                    Find find) {
    std::optional<Hit> best = cast_at_veils(site, origin, direction, length);
    const auto reach = [&] { return best ? best->distance : length; };
    if (best && find == Find::Any) return best;
    if (const auto wall = cast_at_walls(site.arena.walls, rules, origin, direction, reach(), find))
        if (!best || wall->distance < best->distance) best = {wall->distance, wall->normal, obstacle(wall->kind)};
    if (best && find == Find::Any) return best;
    if (const auto prop = cast_at_props(site, origin, direction, reach(), find))
        if (!best || prop->distance < best->distance) best = prop;
    return best;
}

// The nearest prop to a line, in the blocks around it.
std::optional<Hit> nearest_prop(const Site& site, Vec3 from, Vec3 to, float reach) {
    const geom::Shape& shape = site.arena.shape;
    qv_cube::Cell first, last;
    for (std::size_t axis = 0; axis < 3; ++axis) {
        first[axis] = geom::layer_at(shape, std::min(from[axis], to[axis]) - reach);
        last[axis] = geom::layer_at(shape, std::max(from[axis], to[axis]) + reach);
    }
    std::optional<Hit> best;
    for (qv_cube::Cell cell = first; cell.z <= last.z; ++cell.z)
        for (cell.y = first.y; cell.y <= last.y; ++cell.y)
            for (cell.x = first.x; cell.x <= last.x; ++cell.x) {
                const auto block = qv_cube::block_at(site.cube, cell);
                if (!block) continue;
                const auto orientation = site.cube.orientations[*block];
                const auto near = nearest_solid(site.arena.blocks[*block], geom::turned_back(orientation, from),
                                                geom::turned_back(orientation, to), best ? best->distance : reach);
                if (near) best = in_world(orientation, *near);
            }
    return best;
}

}  // namespace

std::optional<Hit> cast_ray(const Site& site, For purpose, Vec3 origin, Vec3 direction, float length) {
    if (!(length >= 0) || !qv_base::is_finite(origin) || !qv_base::is_finite(direction)) return std::nullopt;
    const LineRules& rules = line_rules(purpose);
    std::optional<Hit> floor;
    if (const auto distance = geom::cast_at_height(site.arena.shape, -rules.bulge, origin, direction, 0, length))
        floor = {*distance, geom::up_at(site.arena.shape, origin + direction * *distance), Obstacle::Floor};
    const auto above =
        cast_above_floor(site, rules, origin, direction, floor ? floor->distance : length, Find::Nearest);
    return above && (!floor || above->distance < floor->distance) ? above : floor;
}

bool line_clear(const Site& site, For purpose, Vec3 from, Vec3 to) {
    const float length = distance(from, to);
    if (length == 0) return true;
    if (!std::isfinite(length)) return false;
    const LineRules& rules = line_rules(purpose);
    const Vec3 direction = (to - from) / length;
    if (geom::cast_at_height(site.arena.shape, -rules.bulge, from, direction, 0, length)) return false;
    return !cast_above_floor(site, rules, from, direction, length, Find::Any);
}

std::optional<Hit> nearest_obstacle(const Site& site, Vec3 low, Vec3 high, float reach, bool props) {
    std::optional<Hit> best;
    if (const auto wall = nearest_wall(site.arena.walls, low, reach))
        best = {wall->distance, wall->normal, obstacle(wall->kind)};
    if (!props) return best;
    if (const auto prop = nearest_prop(site, low, high, best ? best->distance : reach)) best = prop;
    return best;
}

}  // namespace qv_sim::arena

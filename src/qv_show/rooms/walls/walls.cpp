#include "qv_show/rooms/walls/walls.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <utility>

#include "brenic_api/mesh.hpp"
#include "qv_show/biomes.hpp"
#include "qv_show/rooms/convex.hpp"
#include "qv_show/smooth.hpp"

namespace qv_show::rooms {

namespace {

using engine::Vec2;
using engine::Vec4;
using qv_sim::arena::Arena;
using qv_sim::geom::Shape;
using qv_sim::map::RoomFrame;
using qv_sim::map::Wall;

constexpr int bends = 6;  // steps of a wall from the flat floor to the ridge

// One side of a room: where its wall stands, and which way the room lies from there.
struct Side {
    const Arena& arena;
    const RoomFrame& frame;
    std::size_t number;
    const Wall& wall;

    std::size_t across() const { return number % 2; }
    bool far() const { return number >= 2; }
    bool ridge() const { return wall.border == qv_cube::Border::ridge; }

    Vec3 direction(Vec3 in_room) const {
        return engine::normalized(to_block(frame, in_room) - to_block(frame, Vec3{}));
    }
    Vec3 inwards() const {
        Vec3 way;
        way[across()] = far() ? -1.0f : 1.0f;
        if (ridge()) way.z = 1;
        return direction(way);
    }
    // `into` metres from the wall into the room, over the floor as it bends; `along` metres from the wall's start.
    WallPath::Point floor(float into, float along) const {
        const float size = arena.shape.room_size, radius = arena.shape.edge_radius;
        Vec3 at;
        at[across()] = far() ? size - into : into;
        if (ridge()) {
            const float bend = engine::pi / 4 - into / radius;
            at[across()] = bend > 0 ? size + radius * std::tan(bend) : size + radius * bend;
        }
        at[1 - across()] = along;
        const auto floor = nearest_floor(arena.shape, to_block(frame, at));
        return {floor.point, floor.up};
    }
    WallPath::Point foot(float along) const {
        if (!ridge()) return floor(0, along);
        const Vec3 at = fence_point(arena.shape, frame, across(), along, 0);
        return {at, engine::normalized(fence_point(arena.shape, frame, across(), along, 1) - at)};
    }
    // Where the wall bends: a fence towards the vertex, a wall over the next ridge, up to where this room ends.
    std::vector<float> bent() const {
        std::vector<float> stops;
        const float size = arena.shape.room_size;
        for (int i = 1; i <= bends && frame.ridge[1 - across()]; ++i) {
            const float share = static_cast<float>(i) / bends;
            stops.push_back(ridge() ? size + (wall.end - size) * share
                                    : size + arena.shape.edge_radius * std::tan(share * engine::pi / 4));
        }
        return stops;
    }
};

constexpr float thickness = 2 * qv_sim::arena::wall_half_thickness;

// The colour of the light at the top of a wall: one third is the room's own light, and it is as bright as white.
Vec3 light_of(qv_sim::config::Biome biome) {
    const Vec3 light = linear(look_of(biome).light);
    return (light * (1 / dot(light, {0.2126f, 0.7152f, 0.0722f})) + Vec3{2, 2, 2}) / 3;
}

// All walls are built alike; the light that runs down from their top marks the room.
void tint(Mesh& metal, const Arena& arena, qv_sim::config::Biome biome) {
    const Vec3 light = light_of(biome) - Vec3{1, 1, 1};
    for (std::size_t i = 0; i < metal.positions.size(); ++i) {
        const float share = height_at(arena.shape, metal.positions[i]) / arena.config.wall_height;
        const Vec3 lit = Vec3{1, 1, 1} + light * smooth(0.3f, 0.95f, share);
        Vec4& colour = metal.colours[i];
        colour = {colour.x * lit.x, colour.y * lit.y, colour.z * lit.z, 1};
    }
}

// The wall before the gate and the one after it, with only every `every`th bend.
std::array<WallPath, 2> paths_of(const Side& side, std::size_t every = 1) {
    WallPath before{.side = side.inwards(), .post_at_end = true}, after{.side = before.side, .post_at_start = true};
    before.points = {side.foot(0), side.foot(side.wall.gate_from)};
    after.points = {side.foot(side.wall.gate_to), side.foot(side.arena.shape.room_size)};
    const std::vector<float> stops = side.bent();
    for (std::size_t i = every; i <= stops.size(); i += every) after.points.push_back(side.foot(stops[i - 1]));
    return {before, after};
}

// The part of a convex shape in which a coordinate is at least (`sign` 1) or at most (-1) `bound`.
std::vector<Vec2> clipped(const std::vector<Vec2>& shape, std::size_t coordinate, float bound, float sign) {
    return clip_convex(shape, [&](Vec2 p) { return ((coordinate == 0 ? p.x : p.y) - bound) * sign; });
}

constexpr float threshold_depth = 0.9f;

// Slanted stripes in front of a gate. They are cut into rows, so that they bend with the floor.
void add_threshold(Mesh& mesh, const Side& side, int rows = 3) {
    constexpr float depth = threshold_depth, slant = 0.54f, width = 0.5f, lift = 0.025f;
    constexpr std::array<Vec4, 2> colours{{{0.03f, 0.032f, 0.036f, 1}, {0.2f, 0.205f, 0.215f, 1}}};
    const float from = side.wall.gate_from, to = side.wall.gate_to;
    const int stripes = static_cast<int>(std::ceil(2 * (to - from))) + 2;
    for (int i = 0; i < stripes; ++i) {
        const float start = from - 0.8f + width * static_cast<float>(i);
        const std::vector<Vec2> stripe{
            {0, start}, {0, start + width}, {depth, start + width + slant}, {depth, start + slant}};
        for (int row = 0; row < rows; ++row) {
            const auto line = [&](int number) { return depth * static_cast<float>(number) / static_cast<float>(rows); };
            const float near = line(row), far = line(row + 1);
            const auto part = clipped(clipped(clipped(clipped(stripe, 0, near, 1), 0, far, -1), 1, from, 1), 1, to, -1);
            if (part.size() < 3) continue;
            std::vector<Vec3> corners;
            Vec3 up;
            for (const Vec2 at : part) {
                const WallPath::Point point = side.floor(at.x, at.y);
                corners.push_back(point.at + point.up * lift);
                up += point.up;
            }
            brenic_api::add_polygon(mesh, corners, engine::normalized(up), colours[static_cast<std::size_t>(i % 2)]);
        }
    }
}

// The distance from the axis of the turn to the outline of a cut, along a ray at an angle to one of its sides.
float outline(const Shape& shape, float angle) {
    const float flat = shape.flat_half, radius = shape.edge_radius - 0.04f, side = flat + radius;
    const float c = std::abs(std::cos(angle)), s = std::abs(std::sin(angle));
    const float straight = side / std::max(c, s);
    if (std::min(c, s) * straight <= flat) return straight;
    const float middle = (c + s) * flat;  // of the rounding, along the ray
    return middle + std::sqrt(std::max(middle * middle - 2 * flat * flat + radius * radius, 0.0f));
}

// The cut shows rings like those of a tree: where each begins, and whether it glows.
struct Ring {
    float start = 0;
    bool glows = false;
};
std::vector<Ring> rings_of(const Shape& shape) {
    const float half = shape.flat_half + shape.edge_radius;
    std::vector<Ring> rings{{0, false}, {1, true}, {1.3f, false}};
    const auto add = [&](float at, float width) {
        rings.push_back({at, true});
        rings.push_back({at + width, false});
    };
    for (const float at : {4.0f, 7.0f, 10.5f, 14.0f, 17.5f, 21.0f, 24.5f}) add(at, 0.12f);
    for (float at = 28; at <= half - 3.5f + 0.001f; at += 3.5f) add(at, 0.12f);
    add(half + 1.6f, 0.35f);
    add(half + 4.2f, 0.35f);
    const float outermost = std::sqrt(2.0f) * shape.flat_half + shape.edge_radius;
    for (float at = half + 5.5f; outermost - 2.7f > at + 2.5f; at += 2.5f) add(at + 1.2f, 0.35f);
    std::ranges::sort(rings, {}, &Ring::start);
    return rings;
}

// Each room draws its own half of a wall: this closes it in the middle.
void add_back(CutMeshes& meshes, const WallPath& path, float height) {
    constexpr Vec4 dark{0.022f, 0.024f, 0.03f, 1};
    constexpr float inset = 0.02f, light_from = 0.2f, light_to = 0.14f;  // the latter two below the top
    const Vec3 out = path.side * -1, aside = path.side * inset;
    for (std::size_t i = 0; i + 1 < path.points.size(); ++i) {
        const auto &a = path.points[i], &b = path.points[i + 1];
        const auto band = [&](Mesh& mesh, float low, float high) {
            brenic_api::add_quad(mesh,
                                 {a.at + a.up * low + aside, b.at + b.up * low + aside, b.at + b.up * high + aside,
                                  a.at + a.up * high + aside},
                                 {out, out, out, out}, dark);
        };
        band(meshes.metal, -0.05f, height - light_from);
        band(meshes.rings, height - light_from, height - light_to);
        band(meshes.metal, height - light_to, height);
    }
}

void add_backs(CutMeshes& meshes, const Arena& arena, std::size_t axis, float offset, float way) {
    constexpr float near = 0.01f;
    for (const RoomFrame& frame : arena.frames) {
        const auto walls = qv_sim::map::room_walls(arena.shape, arena.config, frame);
        for (std::size_t number = 0; number < walls.size(); ++number) {
            const Side side{arena, frame, number, walls[number]};
            if (side.ridge() || side.inwards()[axis] * way > near - 1) continue;
            if (std::abs(side.foot(0).at[axis] - offset) > near) continue;
            for (const WallPath& path : paths_of(side)) add_back(meshes, path, arena.config.wall_height);
        }
    }
}

}  // namespace

std::vector<WallPath> wall_paths(const Arena& arena, qv_cube::Room room) {
    const RoomFrame& frame = arena.frames[room];
    const auto walls = qv_sim::map::room_walls(arena.shape, arena.config, frame);
    std::vector<WallPath> paths;
    for (std::size_t number = 0; number < walls.size(); ++number)
        std::ranges::move(paths_of({arena, frame, number, walls[number]}), std::back_inserter(paths));
    return paths;
}

WallMeshes room_walls(const Arena& arena, qv_cube::Room room) {
    const RoomFrame& frame = arena.frames[room];
    const auto walls = qv_sim::map::room_walls(arena.shape, arena.config, frame);
    WallMeshes meshes;
    for (const WallPath& path : wall_paths(arena, room)) add_wall(meshes, path, arena.config.wall_height, thickness);
    tint(meshes.metal, arena, arena.layouts[room].biome);
    for (std::size_t number = 0; number < walls.size(); ++number)
        add_threshold(meshes.metal, {arena, frame, number, walls[number]});
    for (Mesh* mesh : {&meshes.metal, &meshes.strip, &meshes.rims}) *mesh = brenic_api::finished(std::move(*mesh));
    return meshes;
}

std::vector<qv_sim::geom::Rect> thresholds(const Arena& arena, qv_cube::Room room) {
    const RoomFrame& frame = arena.frames[room];
    const auto walls = qv_sim::map::room_walls(arena.shape, arena.config, frame);
    const float size = arena.shape.room_size;
    std::vector<qv_sim::geom::Rect> found;
    for (std::size_t number = 0; number < walls.size(); ++number) {
        const Side side{arena, frame, number, walls[number]};
        // At a ridge, part of the threshold lies on the bend, outside the flat floor.
        const float reach = threshold_depth - (side.ridge() ? arena.shape.edge_radius * engine::pi / 4 : 0);
        if (reach <= 0) continue;
        const Vec2 into = side.far() ? Vec2{size - reach, size} : Vec2{0, reach};
        const Vec2 along{side.wall.gate_from, side.wall.gate_to};
        const Vec2 u = side.across() == 0 ? into : along, v = side.across() == 0 ? along : into;
        found.push_back({{u.x, v.x}, {u.y, v.y}});
    }
    return found;
}

WallMeshes coarse_walls(const Arena& arena, qv_cube::Room room, float finest) {
    constexpr float stripe = 0.5f;
    const RoomFrame& frame = arena.frames[room];
    const auto walls = qv_sim::map::room_walls(arena.shape, arena.config, frame);
    WallMeshes meshes;
    for (std::size_t number = 0; number < walls.size(); ++number) {
        const Side side{arena, frame, number, walls[number]};
        for (const WallPath& path : paths_of(side, bends / 2))
            add_coarse_wall(meshes, path, arena.config.wall_height, thickness, 1.4f * finest);
        if (finest <= stripe) add_threshold(meshes.metal, side, 1);
    }
    return meshes;
}

std::vector<GateEnd> gate_ends(const Arena& arena, qv_cube::Room room) {
    const RoomFrame& frame = arena.frames[room];
    const auto walls = qv_sim::map::room_walls(arena.shape, arena.config, frame);
    std::vector<GateEnd> ends;
    for (std::size_t number = 0; number < walls.size(); ++number) {
        const Side side{arena, frame, number, walls[number]};
        const WallPath::Point from = side.foot(walls[number].gate_from), to = side.foot(walls[number].gate_to);
        const Vec3 along = engine::normalized(to.at - from.at);
        ends.push_back({from.at, from.up, side.inwards(), along});
        ends.push_back({to.at, to.up, side.inwards(), along * -1});
    }
    return ends;
}

CutMeshes cut_face(const Arena& arena, std::size_t axis, float offset, float way) {
    const Shape& shape = arena.shape;
    constexpr std::array<Vec4, 2> colours{{{0.022f, 0.024f, 0.03f, 1}, {0.075f, 0.08f, 0.092f, 1}}};
    constexpr float inset = 0.02f;
    const int sectors = 24 * (shape.size + 4);
    const std::vector<Ring> rings = rings_of(shape);
    Vec3 normal;
    normal[axis] = way;
    const auto point = [&](float radius, float angle) {
        Vec3 at;
        at[axis] = offset - way * inset;
        at[(axis + 1) % 3] = radius * std::cos(angle);
        at[(axis + 2) % 3] = radius * std::sin(angle);
        return at;
    };
    CutMeshes meshes;
    for (int i = 0; i < sectors; ++i) {
        const float a = 2 * engine::pi * static_cast<float>(i) / static_cast<float>(sectors);
        const float b = 2 * engine::pi * static_cast<float>(i + 1) / static_cast<float>(sectors);
        const float end_a = outline(shape, a), end_b = outline(shape, b);
        for (std::size_t ring = 0; ring < rings.size(); ++ring) {
            const float from = rings[ring].start, to = ring + 1 < rings.size() ? rings[ring + 1].start : 1e9f;
            if (from >= std::max(end_a, end_b)) break;
            brenic_api::add_quad(rings[ring].glows ? meshes.rings : meshes.metal,
                                 {point(std::min(from, end_a), a), point(std::min(to, end_a), a),
                                  point(std::min(to, end_b), b), point(std::min(from, end_b), b)},
                                 {normal, normal, normal, normal}, colours[ring / 2 % 2]);
        }
    }
    add_backs(meshes, arena, axis, offset, way);
    meshes.metal = brenic_api::finished(std::move(meshes.metal));
    meshes.rings = brenic_api::finished(std::move(meshes.rings));
    return meshes;
}

Mesh dark_haze(const Arena& arena, qv_cube::Room room) {
    constexpr float inset = 0.05f, top = 4;
    constexpr int rows = 5;
    const RoomFrame& frame = arena.frames[room];
    const auto walls = qv_sim::map::room_walls(arena.shape, arena.config, frame);
    Mesh mesh;
    for (std::size_t number = 0; number < walls.size(); ++number) {
        const Side side{arena, frame, number, walls[number]};
        const Vec3 normal = side.inwards();
        std::vector<float> stops = side.bent();
        stops.insert(stops.begin(), {0, arena.shape.room_size});
        for (std::size_t i = 0; i < stops.size(); ++i) {
            const WallPath::Point foot = side.foot(stops[i]);
            for (int row = 0; row <= rows; ++row) {
                const float share = static_cast<float>(row) / rows, thick = 0.9f * std::pow(1 - share, 1.5f);
                const auto last = brenic_api::add_vertex(mesh, foot.at + normal * inset + foot.up * (top * share),
                                                         normal, Vec4{1, 1, 1, thick});
                if (i == 0 || row == 0) continue;
                const std::uint32_t before = last - rows - 1;
                brenic_api::add_triangle(mesh, before - 1, last - 1, last);
                brenic_api::add_triangle(mesh, before - 1, last, before);
            }
        }
    }
    return brenic_api::finished(std::move(mesh));
}

Mesh gate_gleam(const Arena& arena, qv_cube::Room room) {
    constexpr float strip = 0.21f, off = 0.03f, reach = 0.65f;  // metres from the gate, from the wall, and of the glow
    const float top = arena.config.wall_height - 0.3f;
    // Each end shows one half of a round glow texture, everything between them its middle. Metres above the floor;
    // texture coordinate.
    const std::array<Vec2, 4> upwards{{{0, 0}, {reach, 0.5f}, {top - reach / 2, 0.5f}, {top + reach / 2, 1}}};
    const Vec3 light = linear(look_of(arena.layouts[room].biome).light) * 0.6f;
    Mesh mesh;
    for (const GateEnd& end : gate_ends(arena, room)) {
        const Vec3 foot = end.foot - end.to_gate * strip + end.inwards * (qv_sim::arena::wall_half_thickness + off);
        for (std::size_t row = 0; row < upwards.size(); ++row) {
            const Vec3 at = foot + end.up * upwards[row].x;
            const auto left =
                brenic_api::add_vertex(mesh, at - end.to_gate * reach, end.inwards, engine::with_w(light, 1));
            brenic_api::add_vertex(mesh, at + end.to_gate * reach, end.inwards, engine::with_w(light, 1));
            mesh.uv0.insert(mesh.uv0.end(), {{0, upwards[row].y}, {1, upwards[row].y}});
            if (row == 0) continue;
            brenic_api::add_triangle(mesh, left - 2, left - 1, left + 1);
            brenic_api::add_triangle(mesh, left - 2, left + 1, left);
        }
    }
    return brenic_api::finished(std::move(mesh));
}

}  // namespace qv_show::rooms

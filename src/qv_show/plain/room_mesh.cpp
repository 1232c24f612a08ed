#include "qv_show/plain/room_mesh.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "brenic_api/mesh.hpp"
#include "engine/asset/shapes.hpp"
#include "qv_sim/map/room_frame.hpp"

namespace qv_show::plain {

namespace {

using engine::Vec2;
using engine::Vec3;
using engine::Vec4;
using engine::asset::Mesh;
using qv_sim::arena::Arena;
using qv_sim::geom::Solid;
using qv_sim::map::RoomFrame;

// By biome.
constexpr std::array<Vec3, qv_sim::config::biome_count> colours{
    Vec3{0.16f, 0.50f, 0.18f}, Vec3{0.08f, 0.32f, 0.78f}, Vec3{0.72f, 0.09f, 0.07f}, Vec3{0.92f, 0.45f, 0.06f},
    Vec3{0.93f, 0.80f, 0.12f}, Vec3{0.84f, 0.84f, 0.82f}, Vec3{0.85f, 0.11f, 0.52f}, Vec3{0.36f, 0.13f, 0.88f},
    Vec3{0.09f, 0.72f, 0.57f}, Vec3{0.35f, 1.00f, 0.00f}, Vec3{1.00f, 0.44f, 0.58f}, Vec3{0.37f, 0.23f, 0.13f}};

Vec4 shade(Vec3 colour, float grey, float light) {
    return engine::with_w((colour * (1 - grey) + Vec3{0.5f, 0.5f, 0.5f} * grey) * light, 1);
}

// Every second metre is a little darker, so that one sees how fast one goes.
void add_floor(Mesh& mesh, const Arena& arena, const qv_cube::Cube& solved, qv_cube::Room room, Vec3 colour) {
    const RoomFrame& frame = arena.frames[room];
    const qv_sim::arena::Site site{arena, solved};
    std::array<std::vector<float>, 2> lines;
    for (std::size_t i = 0; i < 2; ++i) {
        const int metres = static_cast<int>(std::ceil(arena.shape.room_size));
        for (int line = 0; line <= metres; ++line)
            lines[i].push_back(std::min(static_cast<float>(line), arena.shape.room_size));
        // Over a ridge the floor bends as far as the diagonal.
        for (int bend = 1; frame.ridge[i] && bend <= 3; ++bend)
            lines[i].push_back(arena.shape.room_size +
                               arena.shape.edge_radius * std::sin(engine::radians(15.0f * static_cast<float>(bend))));
    }
    for (std::size_t i = 0; i + 1 < lines[0].size(); ++i)
        for (std::size_t j = 0; j + 1 < lines[1].size(); ++j) {
            const Vec2 around[] = {{lines[0][i], lines[1][j]},
                                   {lines[0][i + 1], lines[1][j]},
                                   {lines[0][i + 1], lines[1][j + 1]},
                                   {lines[0][i], lines[1][j + 1]}};
            std::array<Vec3, 4> corners, normals;
            for (std::size_t c = 0; c < 4; ++c) {
                corners[c] = floor_point(site, room, around[c]);
                normals[c] = up_at(arena.shape, corners[c] * 1.001f);
            }
            brenic_api::add_quad(mesh, corners, normals, shade(colour, 0.45f, (i + j) % 2 == 0 ? 0.42f : 0.34f));
        }
}

// A box between two corners in the room.
void add_box(Mesh& mesh, const RoomFrame& frame, Vec3 low, Vec3 high, Vec4 colour) {
    for (std::size_t axis = 0; axis < 3; ++axis)
        for (const bool far : {false, true}) {
            const std::size_t a = (axis + 1) % 3, b = (axis + 2) % 3;
            std::array<Vec3, 4> corners;
            for (std::size_t c = 0; c < 4; ++c) {
                Vec3 corner;
                corner[axis] = far ? high[axis] : low[axis];
                corner[a] = c == 1 || c == 2 ? high[a] : low[a];
                corner[b] = c >= 2 ? high[b] : low[b];
                corners[c] = to_block(frame, corner);
            }
            Vec3 inside = (low + high) * 0.5f, outside = inside;
            outside[axis] += far ? 1.0f : -1.0f;
            const Vec3 normal = to_block(frame, outside) - to_block(frame, inside);
            brenic_api::add_quad(mesh, corners, {normal, normal, normal, normal}, colour);
        }
}

void add_seam_wall(Mesh& mesh, const Arena& arena, const RoomFrame& frame, std::size_t side,
                   const qv_sim::map::Wall& wall, Vec4 colour) {
    const std::size_t across = side % 2, along = 1 - across;
    const float thick = qv_sim::arena::wall_half_thickness;
    const float from = side < 2 ? 0 : arena.shape.room_size - thick;
    for (const auto& [start, end] : {std::pair(0.0f, wall.gate_from), std::pair(wall.gate_to, wall.end)}) {
        if (end <= start) continue;
        Vec3 low, high;
        low[across] = from;
        high[across] = from + thick;
        low[along] = start;
        high[along] = end;
        high.z = arena.config.wall_height;
        add_box(mesh, frame, low, high, colour);
    }
}

// Stands on the diagonal between two faces; each of the two rooms draws its own side.
void add_fence(Mesh& mesh, const Arena& arena, const RoomFrame& frame, std::size_t side, const qv_sim::map::Wall& wall,
               Vec4 colour) {
    const std::size_t across = side % 2;
    Vec3 inwards;
    inwards[across] = -1;
    inwards.z = 1;
    const Vec3 normal = engine::normalized(to_block(frame, inwards) - to_block(frame, Vec3{}));
    for (const auto& [start, end] : {std::pair(0.0f, wall.gate_from), std::pair(wall.gate_to, wall.end)})
        for (float at = start; at < end; at += 1) {
            const float next = std::min(at + 1, end), top = arena.config.wall_height;
            const std::array<Vec3, 4> corners{
                fence_point(arena.shape, frame, across, at, 0), fence_point(arena.shape, frame, across, next, 0),
                fence_point(arena.shape, frame, across, next, top), fence_point(arena.shape, frame, across, at, top)};
            brenic_api::add_quad(mesh, corners, {normal, normal, normal, normal}, colour);
        }
}

Mesh shape_of(const Solid& solid) {
    using qv_sim::geom::Form;
    const Vec3 half = solid.half;
    if (solid.form == Form::Ball) return engine::asset::sphere(half.x, 3);
    if (solid.form == Form::Box) return engine::asset::box(half);
    Mesh mesh = engine::asset::cylinder(half[(solid.axis + 1) % 3], half[solid.axis], 16);
    // It stands along y.
    for (auto* list : {&mesh.positions, &mesh.normals})
        for (Vec3& v : *list) {
            if (solid.axis == 0) v = {v.y, -v.x, v.z};
            if (solid.axis == 2) v = {v.x, -v.z, v.y};
        }
    return mesh;
}

void add_solid(Mesh& mesh, const Solid& solid, Vec4 colour) {
    Mesh shape = shape_of(solid);
    const auto turn = [&](Vec3 v) {
        const auto& [cos, sin, a, b] = solid.turn;
        Vec3 out = v;
        out[a] = v[a] * cos - v[b] * sin;
        out[b] = v[a] * sin + v[b] * cos;
        return out;
    };
    for (Vec3& v : shape.positions) v = solid.center + turn(v);
    for (Vec3& v : shape.normals) v = turn(v);
    shape.colours.assign(shape.positions.size(), colour);
    shape.uv0.clear();
    shape.uv1.clear();
    shape.tangents.clear();
    brenic_api::join(mesh, std::move(shape));
}

}  // namespace

Vec3 colour_of(qv_sim::config::Biome biome) { return colours[static_cast<std::size_t>(biome)]; }

Mesh room_mesh(const Arena& arena, qv_cube::Room room) {
    const RoomFrame& frame = arena.frames[room];
    const Vec3 colour = colour_of(arena.layouts[room].biome);
    Mesh mesh;
    add_floor(mesh, arena, qv_cube::Cube{.size = arena.shape.size}, room, colour);
    const auto walls = room_walls(arena.shape, arena.config, frame);
    for (std::size_t side = 0; side < walls.size(); ++side)
        if (walls[side].border == qv_cube::Border::seam)
            add_seam_wall(mesh, arena, frame, side, walls[side], shade(colour, 0.6f, 0.75f));
        else
            add_fence(mesh, arena, frame, side, walls[side], shade(colour, 0.3f, 0.55f));
    for (const auto& solid : arena.blocks[frame.block].solids)
        if (solid.room == room) add_solid(mesh, solid.solid, shade(colour, 0.25f, 0.95f));
    return brenic_api::finished(std::move(mesh));
}

}  // namespace qv_show::plain

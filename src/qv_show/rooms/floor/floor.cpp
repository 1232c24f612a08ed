#include "qv_show/rooms/floor/floor.hpp"

#include <algorithm>
#include <array>
#include <cmath>

#include "brenic_api/mesh.hpp"
#include "qv_cube/geometry.hpp"
#include "qv_show/biomes.hpp"
#include "qv_show/rooms/floor/drifts.hpp"
#include "qv_show/rooms/floor/ground_pictures.hpp"
#include "qv_show/rooms/noise.hpp"
#include "qv_show/smooth.hpp"

namespace qv_show::rooms {

namespace {

using engine::Vec4;
using qv_cube::Room;
using qv_sim::config::Biome;
using qv_sim::geom::Shape;
using qv_sim::map::RoomFrame;

constexpr int bends = 8;  // steps from the flat floor to the ridge

// Positions, normals and triangles.
Mesh bare_floor(const Arena& arena, Room room, int step = 1) {
    const RoomFrame& frame = arena.frames[room];
    const auto us = floor_lines(arena.shape, frame.ridge[0], step), vs = floor_lines(arena.shape, frame.ridge[1], step);
    Mesh mesh;
    for (const float u : us)
        for (const float v : vs) {
            const auto floor = nearest_floor(arena.shape, to_block(frame, Vec3{u, v, 0}));
            brenic_api::add_vertex(mesh, floor.point, floor.up);
        }
    const auto columns = static_cast<std::uint32_t>(vs.size());
    for (std::uint32_t i = 0; i + 1 < us.size(); ++i)
        for (std::uint32_t j = 0; j + 1 < columns; ++j) {
            const std::uint32_t corner = i * columns + j;
            brenic_api::add_triangle(mesh, corner, corner + columns, corner + columns + 1);
            brenic_api::add_triangle(mesh, corner, corner + columns + 1, corner + 1);
        }
    return mesh;
}

// Metres along u and v of a room, continued over the rounded edges, and the directions of u and v.
struct Unrolled {
    Vec2 at;
    Vec3 along_u, along_v;
};
Unrolled unroll(const Shape& shape, const RoomFrame& frame, Vec3 point, Vec3 up) {
    Unrolled out;
    const auto excess = [&](std::size_t axis) { return std::max(std::abs(point[axis]) - shape.flat_half, 0.0f); };
    const float raised = excess(frame.normal_axis);
    const Vec3 in_room = to_room(frame, point);
    for (std::size_t i = 0; i < 2; ++i) {
        const float over = excess(frame.axis[i]);
        const bool bent = over > 0 && frame.ridge[i] && in_room[i] > shape.room_size;
        const float metres = bent ? shape.room_size + shape.edge_radius * std::atan2(over, raised) : in_room[i];
        Vec3 along;
        along[frame.axis[i]] = frame.sign[i];
        (i == 0 ? out.at.x : out.at.y) = metres;
        (i == 0 ? out.along_u : out.along_v) = engine::normalized(along - up * dot(along, up));
    }
    return out;
}

// Mixes the two tones of a biome, in patches that continue from room to room.
Vec3 tone(qv_sim::config::Biome biome, Vec3 point) {
    const BiomeLook& look = look_of(biome);
    const std::uint32_t seed = static_cast<std::uint32_t>(biome) * 7919;
    const float patch = smooth(0.3f, 0.7f, value_noise(point / 6, seed ^ 0x7E0B1E57));
    const float brightness = value_noise(point / 2.5f, seed ^ 0x7E0BBBF2) * 0.28f + 0.86f;
    return (look.ground_tone + (look.other_tone - look.ground_tone) * patch) * brightness;
}

}  // namespace

void add_ground_uvs(Mesh& mesh, const Shape& shape, const RoomFrame& frame) {
    for (std::size_t i = 0; i < mesh.positions.size(); ++i) {
        const Unrolled place = unroll(shape, frame, mesh.positions[i], mesh.normals[i]);
        mesh.uv0.push_back(place.at * (1 / ground_tile));
        const float hand = dot(cross(mesh.normals[i], place.along_u), place.along_v) >= 0 ? 1.0f : -1.0f;
        mesh.tangents.push_back(engine::with_w(place.along_u, hand));
    }
}

std::vector<float> floor_lines(const Shape& shape, bool ridge, int step) {
    std::vector<float> at;
    constexpr int metres = 20;
    for (int i = 0; i <= metres; i += step) at.push_back(static_cast<float>(i) * shape.room_size / metres);
    for (int i = step; ridge && i <= bends; i += step)
        at.push_back(shape.room_size + shape.edge_radius * std::tan(static_cast<float>(i) * engine::pi / 4 / bends));
    return at;
}

std::vector<Room> rooms_of_block(const Arena& arena, qv_cube::Block block) {
    std::vector<Room> rooms;
    for (std::size_t room = 0; room < arena.frames.size(); ++room)
        if (arena.frames[room].block == block) rooms.push_back(Room(room));
    return rooms;
}

Vec3 face_shares(const Shape& shape, Vec3 point) {
    Vec3 over;
    for (std::size_t a = 0; a < 3; ++a) over[a] = std::max(std::abs(point[a]) - shape.flat_half, 0.0f);
    const float all = dot(over, over);
    if (all > 0) return Vec3{over.x * over.x, over.y * over.y, over.z * over.z} / all;
    const Vec3 size{std::abs(point.x), std::abs(point.y), std::abs(point.z)};
    if (size.x >= size.y && size.x >= size.z) return {1, 0, 0};
    return size.y >= size.z ? Vec3{0, 1, 0} : Vec3{0, 0, 1};
}

Mesh floor_mesh(const Arena& arena, Room room) {
    Mesh mesh = bare_floor(arena, room);
    if (slabs_of(arena.layouts[room].biome) == 0) brenic_api::join(mesh, drifts(arena, room));
    add_ground_uvs(mesh, arena.shape, arena.frames[room]);
    for (const Vec3 point : mesh.positions)
        mesh.colours.push_back(engine::with_w(tone(arena.layouts[room].biome, point), 1));
    return brenic_api::finished(std::move(mesh));
}

Mesh dust_on_slabs(const Arena& arena, Room room) {
    constexpr float thin = 0.05f;  // metres: where it is thinner, the slabs show through
    const Biome biome = arena.layouts[room].biome;
    const int slabs = slabs_of(biome);
    if (slabs == 0) return {};
    Mesh mesh = drifts(arena, room);
    if (mesh.indices.empty()) return {};
    add_ground_uvs(mesh, arena.shape, arena.frames[room]);
    for (std::size_t i = 0; i < mesh.positions.size(); ++i) {
        // Dust has no joints, so its texture coordinates stay within one slab.
        const Vec3 point = mesh.positions[i], at = point * 0.7f;
        mesh.uv0[i] =
            (Vec2{0.2f, 0.2f} + Vec2{value_noise(at, 1), value_noise(at, 2)} * 0.6f) * (1 / static_cast<float>(slabs));
        mesh.colours.push_back(engine::with_w(tone(biome, point), smooth(0, thin, height_at(arena.shape, point))));
    }
    return brenic_api::finished(std::move(mesh));
}

Mesh coarse_floor(const Arena& arena, Room room, std::span<const Vec3> averages) {
    std::array<Biome, 3> biomes{};
    for (const Room other : rooms_of_block(arena, arena.frames[room].block))
        biomes[arena.frames[other].normal_axis] = arena.layouts[other].biome;
    Mesh mesh = bare_floor(arena, room, coarse_step(arena.shape));
    for (const Vec3 point : mesh.positions) {
        const Vec3 shares = face_shares(arena.shape, point);
        Vec3 sum;
        for (std::size_t a = 0; a < 3; ++a) {
            const Vec3 shade = tone(biomes[a], point), average = averages[static_cast<std::size_t>(biomes[a])];
            sum += Vec3{shade.x * average.x, shade.y * average.y, shade.z * average.z} * shares[a];
        }
        mesh.colours.push_back(engine::with_w(sum, 1));
    }
    return brenic_api::finished(std::move(mesh));
}

Mesh fading_floor(const Arena& arena, Room room) {
    constexpr float lift = 0.012f, least = 0.0001f;
    const RoomFrame& home = arena.frames[room];
    Mesh out;
    for (const Room other : rooms_of_block(arena, home.block)) {
        if (other == room) continue;
        const Mesh whole = bare_floor(arena, other);
        std::vector<float> shares;
        for (const Vec3 point : whole.positions) shares.push_back(face_shares(arena.shape, point)[home.normal_axis]);
        const auto first = static_cast<std::uint32_t>(out.positions.size());
        for (std::size_t i = 0; i < whole.positions.size(); ++i) {
            const auto colour = engine::with_w(tone(arena.layouts[room].biome, whole.positions[i]), shares[i]);
            brenic_api::add_vertex(out, whole.positions[i] + whole.normals[i] * lift, whole.normals[i], colour);
        }
        for (std::size_t i = 0; i + 2 < whole.indices.size(); i += 3) {
            const auto corners = std::span(whole.indices).subspan(i, 3);
            if (std::ranges::any_of(corners, [&](std::uint32_t corner) { return shares[corner] > least; }))
                for (const std::uint32_t corner : corners) out.indices.push_back(first + corner);
        }
    }
    if (out.indices.empty()) return {};
    add_ground_uvs(out, arena.shape, home);
    return brenic_api::finished(std::move(out));
}

}  // namespace qv_show::rooms

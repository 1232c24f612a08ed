#include "qv_sim/map/room_frame.hpp"

#include <algorithm>
#include <cmath>

#include "qv_base/invariant.hpp"
#include "qv_cube/geometry.hpp"
#include "qv_sim/config/arena.hpp"

namespace qv_sim::map {
namespace {

constexpr float vertex_sine = 0.57735026f;  // three fences meet where each edge has bent by asin(1/√3)

// Where along a floor axis the gates lie: gate_center_offset from the end that is nearer to the middle of the face. The
// floor is measured from that end, except in the inner rooms of the lower half.
float gate_center(const Shape& shape, const config::ArenaConfig& config, int layer) {
    if (2 * layer + 1 == shape.size) return shape.room_size / 2;
    if (2 * layer + 1 < shape.size && layer > 0) return shape.room_size - config.gate_center_offset;
    return config.gate_center_offset;
}

}  // namespace

RoomFrame room_frame(const Shape& shape, const config::ArenaConfig& config, qv_cube::Room room) {
    const auto& cube = qv_cube::geometry(shape.size);
    qv_base::invariant(room < cube.room_blocks.size(), "a room is one of its Cube");
    const qv_cube::Face face = cube.home_faces[room];

    RoomFrame frame;
    frame.block = cube.room_blocks[room];
    frame.normal_axis = qv_cube::axis_of(face);
    frame.normal_sign = static_cast<float>(qv_cube::sign(qv_cube::side_of(face)));
    frame.level = shape.flat_half + shape.edge_radius;
    frame.axis = {static_cast<std::uint8_t>(frame.normal_axis == 0 ? 1 : 0),
                  static_cast<std::uint8_t>(frame.normal_axis == 2 ? 1 : 2)};
    for (std::size_t i = 0; i < 2; ++i) {
        const int layer = cube.home_cells[frame.block][frame.axis[i]];
        frame.sign[i] = layer == 0 ? -1.0f : 1.0f;
        frame.origin[i] = geom::cut(shape, std::max(layer, 1));
        frame.ridge[i] = layer == 0 || layer == shape.size - 1;
        frame.gate_center[i] = gate_center(shape, config, layer);
    }
    return frame;
}

Vec3 to_block(const RoomFrame& frame, Vec3 in_room) {
    Vec3 p;
    p[frame.axis[0]] = frame.origin[0] + frame.sign[0] * in_room.x;
    p[frame.axis[1]] = frame.origin[1] + frame.sign[1] * in_room.y;
    p[frame.normal_axis] = frame.normal_sign * (frame.level + in_room.z);
    return p;
}

Vec3 to_room(const RoomFrame& frame, Vec3 in_block) {
    return {frame.sign[0] * (in_block[frame.axis[0]] - frame.origin[0]),
            frame.sign[1] * (in_block[frame.axis[1]] - frame.origin[1]),
            frame.normal_sign * in_block[frame.normal_axis] - frame.level};
}

geom::Solid to_block(const RoomFrame& frame, const geom::Solid& in_room) {
    const std::array<std::uint8_t, 3> axes{frame.axis[0], frame.axis[1], frame.normal_axis};
    const std::array<float, 3> signs{frame.sign[0], frame.sign[1], frame.normal_sign};
    geom::Solid solid = in_room;
    solid.center = to_block(frame, in_room.center);
    solid.axis = axes[in_room.axis];
    for (std::size_t i = 0; i < 3; ++i) solid.half[axes[i]] = in_room.half[i];
    solid.turn.a = axes[in_room.turn.a];
    solid.turn.b = axes[in_room.turn.b];
    solid.turn.sin = in_room.turn.sin * signs[in_room.turn.a] * signs[in_room.turn.b];
    return solid;
}

std::array<Wall, 4> room_walls(const Shape& shape, const config::ArenaConfig& config, const RoomFrame& frame) {
    std::array<Wall, 4> walls;
    for (std::size_t i = 0; i < walls.size(); ++i) {
        const std::size_t across = i % 2, along = 1 - across;
        const bool ridge = i >= 2 && frame.ridge[across];
        const float center = frame.gate_center[along], half = config.gate_width / 2;
        walls[i] = {ridge ? qv_cube::Border::ridge : qv_cube::Border::seam, center - half, center + half,
                    shape.room_size + (ridge && frame.ridge[along] ? shape.edge_radius * vertex_sine : 0.0f)};
    }
    return walls;
}

Vec3 fence_point(const Shape& shape, const RoomFrame& frame, std::size_t across, float along, float height) {
    const float size = shape.room_size, radius = shape.edge_radius + height;
    const float sine = std::clamp((along - size) / shape.edge_radius, 0.0f, vertex_sine);
    const float out = std::sqrt(1 - sine * sine) * 0.70710677f * radius;
    Vec3 in_room;
    in_room[across] = size + out;
    in_room[1 - across] = std::min(along, size) + radius * sine;
    in_room.z = out - shape.edge_radius;
    return to_block(frame, in_room);
}

}  // namespace qv_sim::map

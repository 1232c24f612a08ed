#pragma once

#include <array>
#include <cstdint>

#include "qv_base/vec.hpp"
#include "qv_cube/shape.hpp"
#include "qv_sim/config/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/geom/shape.hpp"
#include "qv_sim/geom/solid.hpp"

// Every room has coordinates of its own: (u, v) in metres on its floor and the height over it. (0, 0) is the corner
// between two seam walls; the far sides are ridges of the Cube or further seams. They stay valid when the Cube turns.
namespace qv_sim::map {

using geom::Shape;
using qv_base::Vec2;
using qv_base::Vec3;

// The sides of a floor, numbered as room_walls() lists them.
enum class RoomSide : std::uint8_t { u_start, v_start, u_end, v_end };
constexpr std::size_t index(RoomSide side) { return static_cast<std::size_t>(side); }
constexpr std::size_t across(RoomSide side) { return index(side) % 2; }  // 0 for u = …, 1 for v = …
constexpr bool is_far(RoomSide side) { return index(side) >= 2; }

// Where a room lies on the solved Cube.
struct RoomFrame {
    std::array<std::uint8_t, 2> axis{};  // of the Cube, for u and for v
    std::array<float, 2> sign{};
    std::array<float, 2> origin{};  // where u and v are 0
    std::uint8_t normal_axis = 0;
    float normal_sign = 1;
    float level = 0;  // of the flat floor, along the normal
    qv_cube::Block block = 0;
    std::array<bool, 2> ridge{};         // whether the far side of u and of v is a ridge of the Cube
    std::array<float, 2> gate_center{};  // u of the gates in the sides v = …, v of those in the sides u = …
};
RoomFrame room_frame(const Shape& shape, const config::ArenaConfig& config, qv_cube::Room room);

// Convert between a room and its block. They are inverses except for rounding, and ignore the rounded edges.
Vec3 to_block(const RoomFrame& frame, Vec3 in_room);
Vec3 to_room(const RoomFrame& frame, Vec3 in_block);
geom::Solid to_block(const RoomFrame& frame, const geom::Solid& in_room);

// What stands on one side of a room: a seam wall, or the fence along a ridge.
struct Wall {
    qv_cube::Border border{};
    float gate_from = 0, gate_to = 0;  // the opening, measured along the side
    float end = 0;                     // how far it runs from 0; past the flat floor it goes on to the Cube's vertex
};
// In the order of RoomSide.
std::array<Wall, 4> room_walls(const Shape& shape, const config::ArenaConfig& config, const RoomFrame& frame);

// A point of the fence on the far side of u (`across` 0) or v (1), `along` metres from its start and `height` over the
// ridge that it stands on; in the coordinates of the block. Past the flat floor it bends down to the Cube's vertex.
Vec3 fence_point(const Shape& shape, const RoomFrame& frame, std::size_t across, float along, float height);

}  // namespace qv_sim::map

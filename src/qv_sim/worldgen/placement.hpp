#pragma once

#include <span>

#include "qv_sim/arena/layout.hpp"
#include "qv_sim/map/room_frame.hpp"

// Templates are drawn for a room whose spawn corner is (0, 0). In a real room they may be rotated or mirrored.
namespace qv_sim::worldgen {

using qv_base::Vec2;

// From the template to the room: u and v change places first, then are mirrored.
struct Placement {
    bool swap = false;
    bool mirror_u = false, mirror_v = false;

    friend bool operator==(Placement, Placement) = default;
};

// Ridges must stay on the far sides, so a corner room has two ways, an edge room four and a centre room eight.
std::span<const Placement> placements(const map::RoomFrame& frame);

Vec2 to_room(Placement placement, float flat, Vec2 in_template);
Vec2 to_template(Placement placement, float flat, Vec2 in_room);
void transform_layout(Placement placement, float flat, arena::Layout& layout);

}  // namespace qv_sim::worldgen

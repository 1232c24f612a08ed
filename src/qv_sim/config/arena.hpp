#pragma once

#include "qv_base/fields.hpp"

// arena.ron: the shape of a room and the pull of the Cube. Distances are metres.
namespace qv_sim::config {

struct ArenaConfig {
    float room_flat_size = 0;
    float edge_radius = 0;
    float wall_height = 0;
    float gate_width = 0;
    float gate_center_offset = 0;
    float gravity = 0;  // m/s²

    bool operator==(const ArenaConfig&) const = default;
};
QV_RECORD(ArenaConfig, room_flat_size, edge_radius, wall_height, gate_width, gate_center_offset, gravity)

}  // namespace qv_sim::config

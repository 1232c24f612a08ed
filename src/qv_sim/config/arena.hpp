#pragma once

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

}  // namespace qv_sim::config

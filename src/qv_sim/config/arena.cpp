#include "qv_sim/config/arena.hpp"

#include "qv_sim/config/validate.hpp"

namespace qv_sim::config {

bool check(const ArenaConfig& arena, Rules& rules) {
    float half_gate = arena.gate_width / 2;
    return rules.length("room_flat_size", arena.room_flat_size, "R-ARENA-01") &&
           rules.length("edge_radius", arena.edge_radius, "R-ARENA-01") &&
           rules.length("wall_height", arena.wall_height, "R-ARENA-03") &&
           rules.positive("gate_width", arena.gate_width, "R-ARENA-03") &&
           rules.positive("gate_center_offset", arena.gate_center_offset, "R-ARENA-04") &&
           rules.positive("gravity", arena.gravity, "R-GRAV-02") &&
           rules.holds(arena.gravity <= 1000, "gravity", "must not exceed 1000 m/s², got {} (R-GRAV-02)",
                       arena.gravity) &&
           rules.holds(arena.gate_center_offset + half_gate <= arena.room_flat_size &&
                           arena.gate_center_offset - half_gate >= 0,
                       "gate_width",
                       "a gate {} m wide centred {} m from the face centre does not fit on a seam {} m long "
                       "(R-ARENA-03, R-ARENA-04)",
                       arena.gate_width, arena.gate_center_offset, arena.room_flat_size) &&
           rules.holds(arena.room_flat_size >= 15, "room_flat_size",
                       "a floor of {} m has no room for a spawn point and items: at least 15 m (R-ARENA-01)",
                       arena.room_flat_size);
}

}  // namespace qv_sim::config

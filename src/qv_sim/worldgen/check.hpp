#pragma once

#include <string_view>

#include "qv_sim/arena/layout.hpp"
#include "qv_sim/config/layouts.hpp"
#include "qv_sim/map/room_frame.hpp"
#include "qv_sim/nav/grid.hpp"

namespace qv_sim::worldgen {

struct RoomLimits {
    config::Span zone_share;     // of the floor
    float least_from_spawn = 0;  // of the items
    bool needs_cover = true;
};

// The only fault that leaves a room playable.
inline constexpr std::string_view too_few_obstacles = "too few obstacles";

// Why a room can't be played in; empty if it can.
std::string_view fault(const arena::Layout& layout, const nav::Grid& grid, const std::array<map::Wall, 4>& walls,
                       const RoomLimits& limits);

}  // namespace qv_sim::worldgen

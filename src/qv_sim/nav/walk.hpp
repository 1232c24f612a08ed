#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "qv_sim/nav/grid.hpp"

namespace qv_sim::nav {

// By cell of the flat floor: whether one can walk there from a point, optionally without crossing one kind of zone.
std::vector<bool> reachable_cells(const Grid& grid, Vec2 from, std::optional<config::ZoneKind> without = {});

bool reaches(const Grid& grid, const std::vector<bool>& reachable, Vec2 point);

// The way out of a room on one of its sides: the gate of the seam wall, or that of the fence on the ridge.
bool reaches_exit(const Grid& grid, const std::vector<bool>& reachable, const map::Wall& wall, map::RoomSide side);
std::string_view exit_name(const map::Wall& wall, map::RoomSide side);

}  // namespace qv_sim::nav

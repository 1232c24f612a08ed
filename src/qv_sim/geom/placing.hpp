#pragma once

#include <cstdint>
#include <expected>
#include <string_view>

#include "qv_base/vec.hpp"
#include "qv_sim/geom/solid.hpp"

// Solids put on the floor of a room by hand, turned by any angle. A room's floor lies on one block, so what fits on it
// never crosses a cut of the Cube.
namespace qv_sim::geom {

enum class PlacementError : std::uint8_t { no_size, off_floor };
std::string_view to_text(PlacementError error);  // continues "the piece "

// `solid` stands on the floor, its sides along u and v; only its form, axis and half extents count. The turn is in
// degrees from u towards v.
std::expected<Solid, PlacementError> place_turned(Solid solid, Vec2 at, float degrees, float room_size);

}  // namespace qv_sim::geom

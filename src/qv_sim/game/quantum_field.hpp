#pragma once

#include <cstdint>
#include <optional>

#include "qv_sim/arena/layout.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// The feet of the wormholes and the panes between emitters, from the rooms of the match.
void build_quantum_field(Sim& sim);

// Only in the authority. Carries a fighter that steps onto a tile to the partner tile, and a host that comes to the
// foot of a wormhole to its other end.
void jump_through_field(Sim& sim, Fighter& fighter);

// Leaves an image of a host where it jumped from.
void leave_image(Sim& sim, const Fighter& fighter, Room room, Vec3 at);

// The number of the pair that a tile belongs to. None for other zones, and for an odd last tile.
std::optional<std::uint8_t> tile_pair(const arena::Layout& layout, std::uint8_t zone);

}  // namespace qv_sim::game

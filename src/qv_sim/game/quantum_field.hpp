#pragma once

#include <cstdint>
#include <optional>

#include "qv_sim/arena/layout.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// The feet of the wormholes and the panes between emitters, from the rooms of the match.
void lay_quantum_field(Sim& sim);

// In the authority alone. Carries a fighter that has just stepped onto a tile to its partner, and a host at the foot of
// a wormhole to its other end. Both act on entering only.
void jump_through_field(Sim& sim, Fighter& fighter);

// What a host leaves behind where it jumped.
void leave_image(Sim& sim, const Fighter& fighter, Room room, Vec3 at);

// Which two tiles of a room belong together. None for other zones, and for an odd last tile.
std::optional<std::uint8_t> tile_pair(const arena::Layout& layout, std::uint8_t zone);

}  // namespace qv_sim::game

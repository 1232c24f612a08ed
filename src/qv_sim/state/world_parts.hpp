#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/ids.hpp"

namespace qv_sim::game {
struct FighterView;
}

// What abilities, ultimates and biomes put into the world, in nine parts: wormholes, eclipses, roots, statues, turrets,
// entanglements, helpers, links, and the cooldowns of quantum tiles.
namespace qv_sim::state {

inline constexpr std::size_t world_part_count = 9;
inline constexpr std::size_t world_part_limit = 112;  // bytes

// Appends what one player may know of a part. `known`: the fighters that it sees; `view`: null to see everything;
// `last`: the bytes of this part that it was sent before.
void append_world_part(const Sim& sim, std::size_t part, FighterId fighter, const FighterSet& known,
                       const game::FighterView* view, std::span<const std::uint8_t> last,
                       std::vector<std::uint8_t>& out);

// Replaces what the client's copy has of the part. Returns false, and changes nothing, when the bytes are invalid.
bool apply_world_part(Sim& sim, std::size_t part, std::span<const std::uint8_t> bytes);

}  // namespace qv_sim::state

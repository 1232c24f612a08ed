#pragma once

#include "engine/asset/image.hpp"
#include "qv_show/sky/pattern.hpp"

namespace qv_show::sky {

// Every match has a sky of its own.
constexpr std::uint64_t seed_of_match(std::uint64_t match_seed) { return match_seed ^ 0x5C7AB1AC4011E5A7; }

// The brightness, in cd/m², that white in the picture stands for.
inline constexpr float brightness = 1600;

// All but the stars: six faces with all their sizes, the same for the same pattern. `side`: texels of a face, a power
// of two, at least 16. Takes all processors for a quarter of a second: `engine::asset::Library::make` does it beside
// the frame.
engine::asset::Image paint(const Pattern& pattern, std::uint32_t side = 1024);

}  // namespace qv_show::sky

#pragma once

#include "engine/asset/image.hpp"
#include "qv_show/sky/pattern.hpp"
#include "qv_show/sky/stars.hpp"

namespace qv_show::sky {

struct Rules {
    std::uint32_t side = 1024;  // texels of a face; a power of two, at least 16
    std::uint32_t stars = 9000;
    std::uint32_t points = 0;  // so many of the brightest are not painted, but drawn as `bright_stars`
};

// Every match has a sky of its own.
constexpr std::uint64_t seed_of_match(std::uint64_t match_seed) { return match_seed ^ 0x5C7AB1AC4011E5A7; }

// The brightness, in cd/m², that white in the picture stands for.
inline constexpr float brightness = 1600;

// Six faces with all their sizes, the same for the same pattern and rules. Takes all processors for a quarter of a
// second: `engine::asset::Library::make` does it beside the frame.
std::vector<Star> bright_stars(const Pattern& pattern, const Rules& rules);
engine::asset::Image paint(const Pattern& pattern, const Rules& rules = {});

}  // namespace qv_show::sky

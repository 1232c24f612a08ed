#pragma once

#include "engine/asset/image.hpp"
#include "qv_show/sky/pattern.hpp"

namespace qv_show::sky {

// Every match has a sky of its own.
constexpr std::uint64_t seed_of_match(std::uint64_t match_seed) { return match_seed ^ 0x5C7AB1AC4011E5A7; }

// The brightness, in cd/m², that white in the picture stands for.
inline constexpr float brightness = 1600;

// Everything but the stars: six faces with all mip levels, always the same for a pattern. `side`: texels of a face, a
// power of two, at least 16. Keeps all cores busy for a quarter of a second, so use `engine::asset::Library::make` to
// run it on a worker thread.
engine::asset::Image paint(const Pattern& pattern, std::uint32_t side = 1024);

}  // namespace qv_show::sky

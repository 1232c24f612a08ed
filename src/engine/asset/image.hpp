#pragma once

#include <cstdint>
#include <vector>

namespace engine::asset {

enum class PixelFormat : std::uint8_t { r8, rgba8, rgba8_srgb };
constexpr std::uint32_t bytes_per_pixel(PixelFormat format) { return format == PixelFormat::r8 ? 1 : 4; }

struct Sampling {
    bool repeat = false;
    bool nearest = false;

    friend constexpr bool operator==(Sampling, Sampling) = default;
};

// Pixels in main memory, top row first. Layer after layer, each with its mip levels, the largest first. A cube has six
// layers: +X, -X, +Y, -Y, +Z, -Z.
struct Image {
    std::uint32_t width = 0, height = 0;
    std::uint32_t layers = 1;
    std::uint32_t mip_levels = 1;
    bool cube = false;
    PixelFormat format = PixelFormat::rgba8_srgb;
    Sampling sampling;
    std::vector<std::uint8_t> pixels;
    // Drop the pixels as soon as the card has them.
    bool only_for_drawing = false;
};

}  // namespace engine::asset

#pragma once

#include <cstdint>

#include "engine/math.hpp"

namespace qv_show::sky {

// Smooth noise from 0 to 1: random values at whole coordinates, blended between them.
float noise(engine::Vec3 at, std::uint32_t seed);
// The same with finer and finer detail.
float fractal_noise(engine::Vec3 at, std::uint32_t seed, int octaves);

// Hashes 32 bits to a value from 0 to 1.
constexpr float hashed(std::uint32_t h) {
    h = (h ^ (h >> 15)) * 0x2C1B3C6D;
    h = (h ^ (h >> 12)) * 0x297A2D39;
    return static_cast<float>((h >> 8) ^ (h >> 23)) / 16777216.0f;
}

}  // namespace qv_show::sky

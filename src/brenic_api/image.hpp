#pragma once

#include <cstdint>

#include "engine/math.hpp"

namespace brenic_api {

// Convert one channel between linear light and sRGB, both 0..1.
float srgb_from_linear(float linear);
float linear_from_srgb(float srgb);

// A linear colour as a pixel: red in the lowest byte, alpha 255 in the highest.
std::uint32_t srgb8(engine::Vec3 linear);

}  // namespace brenic_api

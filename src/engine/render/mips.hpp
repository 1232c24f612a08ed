#pragma once

#include "engine/asset/image.hpp"

namespace engine::render {

// The image with all its smaller sizes, each pixel the mean of four. Colours are averaged as light, not as numbers.
asset::Image with_mips(const asset::Image& image);

}  // namespace engine::render

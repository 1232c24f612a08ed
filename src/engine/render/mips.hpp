#pragma once

#include "engine/asset/image.hpp"

namespace engine::render {

// The image with all its mip levels, each pixel the mean of four. Colours are averaged in linear light.
asset::Image with_mips(const asset::Image& image);

}  // namespace engine::render

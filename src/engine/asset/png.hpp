#pragma once

#include <cstdint>
#include <expected>
#include <span>
#include <string>
#include <vector>

#include "engine/asset/image.hpp"

namespace engine::asset {

// Every kind of PNG becomes four bytes a pixel.
std::expected<Image, std::string> read_png(std::span<const std::uint8_t> file);

// Three bytes a pixel, row after row from the top.
std::expected<std::vector<std::uint8_t>, std::string> write_png(std::uint32_t width, std::uint32_t height,
                                                                std::span<const std::uint8_t> rgb);

}  // namespace engine::asset

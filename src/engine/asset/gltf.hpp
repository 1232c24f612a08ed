#pragma once

#include <cstdint>
#include <expected>
#include <span>
#include <string>

#include "engine/asset/model.hpp"

namespace engine::asset {

// The whole scene of a binary glTF file: nodes, meshes, materials, PNG pictures, skins and animations.
std::expected<Model, std::string> read_model(std::span<const std::uint8_t> file);

}  // namespace engine::asset

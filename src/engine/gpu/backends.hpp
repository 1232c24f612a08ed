#pragma once

#include "engine/gpu/gpu.hpp"

// What the backends share with `open`.
namespace engine::gpu {

std::expected<std::unique_ptr<Device>, std::string> open_vulkan(const DeviceOptions& wish);
std::expected<std::unique_ptr<Device>, std::string> open_opengl(const DeviceOptions& wish);

void count_validation_error();

// Whether the card's name contains the text, ignoring case.
bool name_contains(std::string_view name, std::string_view wished);
// For drivers that don't report the kind: a guess from the card's name.
CardKind kind_by_name(std::string_view name);

// Throws unless the part lies within its texture and all its pixels are there.
void check_part(const TextureShape& shape, const Area& part, std::span<const std::byte> pixels);

}  // namespace engine::gpu

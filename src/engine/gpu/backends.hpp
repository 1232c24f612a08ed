#pragma once

#include "engine/gpu/gpu.hpp"

// What the backends share with `open`.
namespace engine::gpu {

std::expected<std::unique_ptr<Device>, std::string> open_vulkan(const Wish& wish);
std::expected<std::unique_ptr<Device>, std::string> open_opengl(const Wish& wish);

void count_complaint();

// Whether the card's name contains the text, ignoring case.
bool named_like(std::string_view name, std::string_view wished);
// For drivers that don't report the kind: a guess from the card's name.
CardKind kind_by_name(std::string_view name);

// Throws unless the part lies within its texture and all its pixels are there.
void check_part(const TextureShape& shape, const Area& part, std::span<const std::byte> pixels);

}  // namespace engine::gpu

#pragma once

#include "engine/gpu/gpu.hpp"

// What the backends share with `open`.
namespace engine::gpu {

std::expected<std::unique_ptr<Device>, std::string> open_vulkan(const Wish& wish);
std::expected<std::unique_ptr<Device>, std::string> open_opengl(const Wish& wish);

void count_complaint();

// Whether the card's name holds the wished text, in any case.
bool named_like(std::string_view name, std::string_view wished);
// For drivers that don't tell the kind: what the card's name gives away.
CardKind kind_by_name(std::string_view name);

// A written part lies in its texture and has all its pixels.
void check_part(const TextureShape& shape, const Area& part, std::span<const std::byte> pixels);

}  // namespace engine::gpu

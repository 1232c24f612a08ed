#pragma once

#include <cstdint>
#include <optional>

#include "engine/ecs/view.hpp"
#include "engine/render/scene.hpp"

namespace qv_show {

// The amount of post-processing.
enum class PostLevel : std::uint8_t { off, low, high };

// If nothing is asked for, it depends on the card: software rendering gets less.
std::optional<engine::render::Bloom> bloom_of(const engine::ecs::View& view, std::optional<PostLevel> asked);

// Logs which effects this card gets.
void report_post_effects(const engine::gpu::Device& device, std::optional<PostLevel> asked);

}  // namespace qv_show

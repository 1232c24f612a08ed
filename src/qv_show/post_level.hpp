#pragma once

#include <cstdint>
#include <optional>

#include "engine/ecs/view.hpp"
#include "engine/render/scene.hpp"

namespace qv_show {

// How much is done to a picture after it is drawn.
enum class PostLevel : std::uint8_t { off, low, high };

// Without a wish it depends on the card: what a processor draws is spared the most.
std::optional<engine::render::Bloom> bloom_of(const engine::ecs::View& view, std::optional<PostLevel> asked);

// Tells the log what comes of the wish on this card.
void report_post_effects(const engine::gpu::Device& device, std::optional<PostLevel> asked);

}  // namespace qv_show

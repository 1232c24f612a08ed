#pragma once

#include "engine/render/scene.hpp"
#include "engine/render/screen.hpp"
#include "engine/render/targets.hpp"

namespace engine::render {

// Screen-space reflections: `light` with what polished things mirror of each other. Its alpha says how much each pixel
// mirrors.
gpu::Texture add_reflections(gpu::Device& device, Targets& targets, ScreenDrawer& screens, const Camera& camera,
                             const gpu::Texture& depth, const gpu::Texture& light, std::vector<std::string>& passes);

}  // namespace engine::render

#pragma once

#include "engine/render/scene.hpp"
#include "engine/render/screen.hpp"
#include "engine/render/targets.hpp"

namespace engine::render {

// The camera's light with what polished things mirror of each other. How much each pixel mirrors stands in its alpha.
gpu::Texture mirror_each_other(gpu::Device& device, Targets& targets, ScreenDrawer& screens, const Camera& camera,
                               const gpu::Texture& depth, const gpu::Texture& light, std::vector<std::string>& passes);

}  // namespace engine::render

#pragma once

#include <string>
#include <vector>

#include "engine/render/scene.hpp"
#include "engine/render/screen.hpp"
#include "engine/render/targets.hpp"

namespace engine::render {

// From a depth picture of half the size: the share of its surroundings that each place sees.
gpu::Texture shade_corners(gpu::Device& device, Targets& targets, ScreenDrawer& screens, const Camera& camera,
                           const gpu::Texture& depth, std::vector<std::string>& passes);

}  // namespace engine::render

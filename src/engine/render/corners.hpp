#pragma once

#include <string>
#include <vector>

#include "engine/render/scene.hpp"
#include "engine/render/screen.hpp"
#include "engine/render/targets.hpp"

namespace engine::render {

// From a depth picture of half the size: ambient occlusion (red: the share of its surroundings that each place sees)
// and contact shadows (green: 0 where something close by hides the sun).
gpu::Texture compute_ambient_occlusion(gpu::Device& device, Targets& targets, ScreenDrawer& screens,
                                       const Camera& camera, Vec3 sun, const gpu::Texture& depth,
                                       std::vector<std::string>& passes);

}  // namespace engine::render

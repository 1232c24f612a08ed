#pragma once

#include <string>
#include <vector>

#include "engine/gpu/gpu.hpp"
#include "engine/render/scene.hpp"
#include "engine/render/screen.hpp"
#include "engine/render/targets.hpp"

namespace engine::render {

// Turns a camera's light into the final picture: bloom, anti-aliasing, grading, tone mapping, lines.
class Finisher {
  public:
    Finisher(gpu::Device& device, Targets& targets, ScreenDrawer& screens)
        : device_(device), targets_(targets), screens_(screens) {}

    void draw(const Frame& frame, const Camera& camera, const gpu::Texture& light, const gpu::Texture& depth,
              const gpu::Texture& target, gpu::Area area, std::vector<std::string>& passes);

  private:
    gpu::Texture bloom(const Bloom& rules, const gpu::Texture& light, std::vector<std::string>& passes);
    // SMAA's weights: what each pixel takes from its neighbours, so that jagged edges become smooth.
    gpu::Texture edge_shares(const gpu::Texture& light, std::vector<std::string>& passes);
    void draw_lines(const Frame& frame, const Camera& camera, gpu::Area area, gpu::Format format,
                    gpu::Format depth_format);

    gpu::Device& device_;
    Targets& targets_;
    ScreenDrawer& screens_;
};

}  // namespace engine::render

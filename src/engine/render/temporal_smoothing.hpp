#pragma once

#include <vector>

#include "engine/render/scene.hpp"
#include "engine/render/screen.hpp"

namespace engine::render {

// Temporal anti-aliasing: each frame is offset by a fraction of a pixel and blended with those before it.
class TemporalSmoothing {
  public:
    TemporalSmoothing(gpu::Device& device, ScreenDrawer& screens) : device_(device), screens_(screens) {}

    // The camera's offset in this frame, in clip space.
    Vec2 jitter(std::size_t camera, gpu::Area area) const;
    // Blends `light` into the camera's picture so far and returns that. `clip`: from the world, without the offset.
    gpu::Texture join(std::size_t camera, const Camera& lens, const Mat4& clip, const gpu::Texture& depth,
                      const gpu::Texture& light, std::vector<std::string>& passes);

  private:
    // A camera's picture so far, and room for the next.
    struct SoFar {
        gpu::Texture picture, next;
        Mat4 clip;
        std::uint32_t frames = 0;
    };

    gpu::Device& device_;
    ScreenDrawer& screens_;
    std::vector<SoFar> cameras_;
};

}  // namespace engine::render

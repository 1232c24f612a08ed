#pragma once

#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/gpu/gpu.hpp"

namespace engine::render {

using Constants = std::vector<std::pair<std::uint32_t, std::int32_t>>;

// How a pass uses marks, which are pixels with depth 0 in a target that was cleared to 1: it may write them, or draw on
// marked pixels alone.
enum class Marks : std::uint8_t { none, ignored, written, tested };

// Fragment shaders that run once for every pixel of a target.
class ScreenDrawer {
  public:
    explicit ScreenDrawer(gpu::Device& device)
        : device_(device),
          smooth_(device.make_sampler({.mips = false, .wrap = gpu::Wrap::clamp})),
          exact_(device.make_sampler({.smooth = false, .mips = false, .wrap = gpu::Wrap::clamp})) {}

    // Call it within a pass. Textures are bound from binding 4 on.
    void draw(std::string_view fragment, gpu::Format format, gpu::Blend blend, const Constants& constants,
              gpu::BufferRange uniforms, std::initializer_list<gpu::Texture> textures, Marks marks = Marks::none);
    // Within a depth-only pass: copies the depth of a texture. Without one it only prepares the pipeline.
    void copy_depth(const gpu::Texture& depth);
    // Made on first use and kept.
    const gpu::Pipeline& pipeline(const gpu::PipelineRules& rules);

  private:
    gpu::Device& device_;
    gpu::Sampler smooth_, exact_;  // depths and samples can't be filtered
    std::unordered_map<std::string, gpu::Pipeline> pipelines_;
};

}  // namespace engine::render

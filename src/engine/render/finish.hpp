#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "engine/gpu/gpu.hpp"
#include "engine/render/scene.hpp"
#include "engine/render/targets.hpp"

namespace engine::render {

// Turns a camera's light into the picture that is shown: bloom, smooth edges, grading, tone curve, lines.
class Finisher {
  public:
    Finisher(gpu::Device& device, Targets& targets);

    void draw(const Frame& frame, const Camera& camera, const gpu::Texture& light, const gpu::Texture& target,
              gpu::Area area, std::vector<std::string>& passes);

  private:
    using Constants = std::vector<std::pair<std::uint32_t, std::int32_t>>;

    gpu::Texture bloom(const Bloom& rules, const gpu::Texture& light, std::vector<std::string>& passes);
    void draw_screen(std::string_view fragment, gpu::Format format, gpu::Blend blend, const Constants& constants,
                     std::vector<gpu::Binding> bindings);
    void draw_lines(const Frame& frame, const Camera& camera, gpu::Area area, gpu::Format format);
    const gpu::Pipeline& pipeline(const gpu::PipelineRules& rules);

    gpu::Device& device_;
    Targets& targets_;
    gpu::Sampler smooth_;
    std::unordered_map<std::string, gpu::Pipeline> pipelines_;
};

}  // namespace engine::render

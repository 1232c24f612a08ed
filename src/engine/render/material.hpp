#pragma once

#include <cstdint>

#include "engine/gpu/gpu.hpp"
#include "engine/render/scene.hpp"

namespace engine::render {

struct Material {
    Surface surface;
    std::uint32_t number = 0;
    gpu::Buffer uniforms;
    gpu::Group group;

    bool blended() const { return surface.alpha_mode >= AlphaMode::blend; }
};

void fill(gpu::Device& device, Material& material, const Surface& surface);

}  // namespace engine::render

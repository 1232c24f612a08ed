#pragma once

#include "engine/gpu/gpu.hpp"

namespace engine::gpu {

// Default resources for bindings that a group leaves out.
struct Unbound {
    Texture white{};
    Sampler plain{};
    Buffer zeros{};

    static Unbound make(Device& device) {
        const std::vector<std::byte> white(4, std::byte{0xFF}), zeros(65536);
        return {device.make_texture({.format = Format::rgba8}, white), device.make_sampler({}),
                device.make_buffer(zeros)};
    }
};

}  // namespace engine::gpu

#pragma once

#include <vector>

#include "engine/gpu/gpu.hpp"

namespace engine::render {

// Render targets that are needed within one frame. Later frames reuse them; those that no frame needs any more are
// freed.
class Targets {
  public:
    explicit Targets(gpu::Device& device) : device_(device) {}

    void start_frame() {
        ++frame_;
        std::erase_if(kept_, [&](const Kept& k) { return frame_ - k.last_frame > 8; });
        for (Kept& k : kept_) k.taken = false;
    }
    gpu::Texture take(gpu::Format format, std::uint32_t width, std::uint32_t height, std::uint32_t samples = 1) {
        const gpu::TextureShape shape{
            .format = format, .width = width, .height = height, .samples = samples, .target = true};
        for (Kept& k : kept_) {
            if (k.taken || k.texture->shape != shape) continue;
            k.taken = true;
            k.last_frame = frame_;
            return k.texture;
        }
        kept_.push_back({device_.make_texture(shape), frame_, true});
        return kept_.back().texture;
    }
    void give_back(const gpu::Texture& texture) {
        for (Kept& k : kept_)
            if (k.texture == texture) k.taken = false;
    }

    std::size_t bytes() const {
        std::size_t sum = 0;
        for (const Kept& k : kept_) sum += gpu::bytes_of(k.texture->shape) * k.texture->shape.samples;
        return sum;
    }

  private:
    struct Kept {
        gpu::Texture texture;
        std::uint64_t last_frame = 0;
        bool taken = false;
    };

    gpu::Device& device_;
    std::vector<Kept> kept_;
    std::uint64_t frame_ = 0;
};

}  // namespace engine::render

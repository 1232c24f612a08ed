#pragma once

#include "engine/gpu/gpu.hpp"

namespace engine::gpu::test {

// Accepts everything and draws nothing: for programs whose pictures nobody sees.
class NoCard final : public Device {
  public:
    const Card& card() const override { return card_; }
    bool can_draw_into(Format, std::uint32_t) const override { return true; }

    Buffer make_buffer(std::span<const std::byte> bytes) override {
        const auto buffer = std::make_shared<BufferObject>();
        buffer->size = bytes.size();
        return buffer;
    }
    Texture make_texture(const TextureShape& shape, std::span<const std::byte>) override {
        const auto texture = std::make_shared<TextureObject>();
        texture->shape = shape;
        return texture;
    }
    void write(const Texture&, const Area&, std::span<const std::byte>) override {}
    Sampler make_sampler(const SamplerRules&) override { return std::make_shared<SamplerObject>(); }
    Pipeline make_pipeline(const PipelineRules&) override { return std::make_shared<Made>(); }
    Pipeline begin_pipeline(const PipelineRules& rules) override { return make_pipeline(rules); }
    void save_pipelines() override {}
    Group make_group(std::uint32_t, std::span<const Binding>) override { return std::make_shared<GroupObject>(); }
    BufferRange stage(std::span<const std::byte> bytes) override { return {&staged_, 0, bytes.size()}; }

    void begin(const Pass&) override {}
    void set_viewport(const Area&) override {}
    void set_scissor(const Area&) override {}
    void set(const Pipeline&) override {}
    void set(std::uint32_t, const Group&) override {}
    void set_vertices(std::uint32_t, std::span<const VertexStream>) override {}
    void set_indices(const BufferRange&) override {}
    void draw(const Draw&) override {}
    void draw_indexed(const Draw&) override {}
    void end() override {}
    bool submit(const Texture&) override { return true; }
    void set_vsync(bool) override {}
    std::vector<std::byte> read(const Texture& texture) override {
        return std::vector<std::byte>(bytes_of(texture->shape));
    }
    void wait() override {}

  private:
    struct Made : PipelineObject {
        bool ready() const override { return true; }
    };

    Card card_{.name = "none"};
    BufferObject staged_;
};

}  // namespace engine::gpu::test

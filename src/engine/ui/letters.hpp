#pragma once

#include <cstdint>
#include <unordered_map>

#include "engine/gpu/gpu.hpp"
#include "engine/text/font.hpp"

namespace engine::ui {

// A glyph atlas: letters at their final size in pixels.
class GlyphAtlas {
  public:
    static constexpr std::uint32_t side = 2048;

    GlyphAtlas(gpu::Device& device, const text::Font& font);

    struct Spot {
        std::uint16_t x = 0, y = 0, width = 0, height = 0;
        std::int16_t left = 0, top = 0;  // as in text::Glyph
    };
    // `quarter` is the pen's offset to the right of a whole pixel, in quarters. A letter that no longer fits is empty.
    Spot find(char32_t letter, float pixels, std::uint32_t quarter);
    bool full() const { return full_; }
    void start_again();

    const gpu::Texture& texture() const { return texture_; }

  private:
    gpu::Device& device_;
    const text::Font& font_;
    gpu::Texture texture_;
    std::unordered_map<std::uint64_t, Spot> spots_{};
    std::uint32_t x_ = 0, y_ = 0, row_ = 0;  // where the next letter goes, and how high its row is
    bool full_ = false;
    text::Glyph drawn_{};
};

}  // namespace engine::ui

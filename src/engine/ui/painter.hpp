#pragma once

#include <array>
#include <span>
#include <unordered_map>
#include <vector>

#include "engine/gpu/gpu.hpp"
#include "engine/scene/uploads.hpp"
#include "engine/ui/letters.hpp"
#include "engine/ui/tree.hpp"

namespace engine::ui {

// Draws finished trees over a picture.
class Painter {
  public:
    explicit Painter(gpu::Device& device, const text::Font& font = text::sans());

    // Draws the trees back to front. The target holds encoded colours, as the renderer's screens do.
    void draw(std::span<const Tree* const> trees, const scene::Uploads& uploads, const gpu::Texture& target);

  private:
    struct Stamp {  // as the card reads it
        Vec4 place{};
        Vec3 form{};
        Vec4 border{}, cut{};
        std::array<std::uint32_t, 4> colours{};
    };
    enum Kind : std::uint8_t { box, letter, picture, kinds };  // as in interface.frag
    struct Run {  // stamps that one pipeline draws, with the same picture or none
        std::size_t first = 0;
        Kind kind = box;
        const render::Picture* picture = nullptr;
    };

    void collect(std::span<const Tree* const> trees, const scene::Uploads& uploads);
    void put(const Piece& piece, Stamp stamp);
    void put_line(const Piece& piece);
    void put_letters(const Piece& piece, Vec2 shift, Vec4 colour);
    const gpu::Group& group(const render::Picture* picture);

    gpu::Device& device_;
    const text::Font& font_;
    GlyphAtlas letters_;
    gpu::Sampler smooth_;
    std::array<gpu::Pipeline, kinds> pipelines_;
    std::vector<Stamp> stamps_{};
    std::vector<Run> runs_{};
    std::unordered_map<const gpu::TextureObject*, gpu::Group> groups_{};
};

}  // namespace engine::ui

#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/asset/image.hpp"
#include "engine/asset/mesh.hpp"
#include "engine/gpu/gpu.hpp"
#include "engine/render/scene.hpp"

namespace engine::render {

using MeshRef = std::shared_ptr<const Mesh>;
using MaterialRef = std::shared_ptr<const Material>;

struct FrameCounts {
    std::uint32_t seen = 0, draws = 0, lamps = 0, shadow_draws = 0;
    std::uint64_t triangles = 0, shadow_triangles = 0;  // of the scene, and of what casts shadows on it
    std::size_t target_bytes = 0;                       // of the pictures that the passes draw into and keep

    // Draws of solid things: of several instances at once, and of a single one.
    struct Solid {
        std::uint32_t joined = 0, single = 0;
    };
    Solid whole, with_holes;
    std::uint32_t clear = 0;  // transparent things
};

// What the pixels of a frame cost.
struct PixelCounts {
    std::uint64_t filled = 0;  // including overdraw: pixels that were filled more than once
    // Medians over the lit pixels: lamps that the shader evaluates, and those that light the pixel.
    std::uint32_t lamps = 0, lamps_that_light = 0;
};

class Renderer {
  public:
    explicit Renderer(gpu::Device& device);
    ~Renderer();
    Renderer(const Renderer&) = delete;
    Renderer& operator=(const Renderer&) = delete;

    MeshRef make_mesh(const asset::Mesh& mesh);
    MaterialRef make_material(const Surface& surface);
    void change(const MaterialRef& material, const Surface& surface);
    // Generates mip levels if the image has none, unless it is sampled by the nearest texel.
    Picture make_picture(const asset::Image& image);

    // The limit of anisotropic filtering for pictures made from now on.
    void set_anisotropy_limit(float most);

    // Whether all lamps that reach a thing's centre are joined into one light for the whole thing. This saves software
    // renderers the lamps at every pixel; lamps cast no shadows then.
    void set_joins_lamps(bool joins);

    // Draws the frame into `screen`; submitting and showing it is the device's work. Everything that the frame points
    // at must live until then.
    void draw(const Frame& frame, const gpu::Texture& screen);
    // A texture for `draw` to fill, shown and read back as it is.
    gpu::Texture make_screen(std::uint32_t width, std::uint32_t height);
    // A picture that a camera draws into and that surfaces can use.
    Picture make_view(std::uint32_t width, std::uint32_t height);

    // Whether `draw` waits for all pipelines that the frame needs, as it does by default. Otherwise some things and
    // lights appear a few frames late, the first time that their kind is seen.
    void set_blocking(bool blocking);
    // Draws some of the frame's things off screen. Once it returns true, nothing is left to compile for these things,
    // near or far, solid or fading, in any light that the frame has or foresees.
    bool rehearse(const Frame& frame);

    // The passes of the last frame, in their order.
    const std::vector<std::string>& passes() const;
    const FrameCounts& counts() const;
    // For the frame's first camera that draws to the screen. Slow: it draws the frame twice, off screen.
    PixelCounts count_pixels(const Frame& frame, const gpu::Texture& screen);

  private:
    struct Inside;
    std::unique_ptr<Inside> inside_;
};

}  // namespace engine::render

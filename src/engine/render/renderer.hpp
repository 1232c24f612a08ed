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

    // Draws of what is lit and hides what lies behind it: of several things alike at once, and of one alone.
    struct Solid {
        std::uint32_t joined = 0, single = 0;
    };
    Solid whole, with_holes;
    std::uint32_t clear = 0;  // things that one sees through
};

// What the pixels of a frame cost.
struct PixelCounts {
    std::uint64_t filled = 0;  // some more than once: what hides them was drawn later
    // Of a lit pixel, the median: lamps that it looks at, and those that light it.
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
    // An image without smaller sizes of its own gets them, unless it is read by the nearest texel.
    Picture make_picture(const asset::Image& image);

    // How many times the pictures made from now on may be looked up for one pixel of a surface that is seen from its
    // edge.
    void set_most_lookups(float most);

    // Whether each thing gets the light of all lamps as it arrives in its middle, as if it came from one place. That
    // spares a processor in place of a card the lamps at every pixel; they cast no shadows then.
    void set_joins_lamps(bool joins);

    // Draws the frame into `screen`; submitting and showing it is the device's work. Everything that the frame points
    // at must live until then.
    void draw(const Frame& frame, const gpu::Texture& screen);
    // A texture for `draw` to fill, shown and read back as it is.
    gpu::Texture make_screen(std::uint32_t width, std::uint32_t height);
    // A picture for a camera to fill and surfaces to wear.
    Picture make_view(std::uint32_t width, std::uint32_t height);

    // Whether `draw` waits until everything is made that the frame needs. Otherwise some things and some light come a
    // few frames late, the first time that their like is seen. At first it waits.
    void set_patient(bool patient);
    // Draws some of the frame's things where nobody sees them. Once it gives true, whatever shows these things, near or
    // far, whole or fading, in any light that the frame has or foresees, has nothing left to make.
    bool rehearse(const Frame& frame);

    // The passes of the last frame, in their order.
    const std::vector<std::string>& passes() const;
    const FrameCounts& counts() const;
    // Of the frame's first camera that draws onto the screen. Takes its time: the frame is drawn twice, unseen.
    PixelCounts count_pixels(const Frame& frame, const gpu::Texture& screen);
    // Whether any camera of the last frame had the thing in sight, by its place among Frame::things.
    bool saw(std::size_t thing) const;

  private:
    struct Inside;
    std::unique_ptr<Inside> inside_;
};

}  // namespace engine::render

#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/asset/shapes.hpp"
#include "engine/render/renderer.hpp"

namespace engine::render {

// Draws small pictures and compares them with the ones in tests/engine/render/pictures. KEEP_PICTURES=1 overwrites
// those: look at them before you commit them.
class Studio {
  public:
    static constexpr std::uint32_t width = 240, height = 144;

    explicit Studio(gpu::Backend backend, bool checks = true);
    ~Studio();

    const Mesh* mesh(const asset::Mesh& shape) { return meshes_.emplace_back(renderer->make_mesh(shape)).get(); }
    const Material* paint(const Surface& surface) {
        return materials_.emplace_back(renderer->make_material(surface)).get();
    }
    // Pixels from a function of x and y.
    Picture picture(std::uint32_t side, asset::PixelFormat format,
                    std::uint32_t (*pixel)(std::uint32_t, std::uint32_t));

    // RGB of each pixel.
    std::vector<std::uint8_t> draw(const Frame& frame);
    void expect_picture(const Frame& frame, const std::string& name);

    std::unique_ptr<gpu::Device> device;
    std::unique_ptr<Renderer> renderer;

  private:
    std::vector<MeshRef> meshes_;
    std::vector<MaterialRef> materials_;
};

// How different two pictures are: the mean difference per channel, and the share of pixels that look different.
struct Difference {
    double mean = 0, visible = 0;
};
Difference compare(const std::vector<std::uint8_t>& a, const std::vector<std::uint8_t>& b);

}  // namespace engine::render

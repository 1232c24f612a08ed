#pragma once

#include <filesystem>
#include <fstream>
#include <stdexcept>

#include "engine/asset/png.hpp"
#include "engine/render/renderer.hpp"
#include "engine/ui/painter.hpp"

namespace engine::ui {

// Draws trees without a window.
class Sheet {
  public:
    explicit Sheet(std::optional<gpu::Backend> backend = {})
        : device(open(backend)), renderer(*device), painter(*device) {}

    // RGB of each pixel, over one colour.
    std::vector<std::uint8_t> draw(std::span<const Tree* const> trees, Vec4 ground) {
        const Vec2 size = trees[0]->pixels();
        const auto screen =
            renderer.make_screen(static_cast<std::uint32_t>(size.x), static_cast<std::uint32_t>(size.y));
        device->begin({.name = "ground",
                       .colour = gpu::ColourTarget{.texture = screen, .clear = {ground.x, ground.y, ground.z, 1}}});
        device->end();
        painter.draw(trees, scene::Uploads(renderer, ++frame), screen);
        const auto pixels = device->read(screen);
        std::vector<std::uint8_t> rgb;
        for (std::size_t i = 0; i < pixels.size(); ++i)
            if (i % 4 != 3) rgb.push_back(static_cast<std::uint8_t>(pixels[i]));
        return rgb;
    }

    void save(const std::filesystem::path& path, const Tree& tree, Vec4 ground = {0.13f, 0.15f, 0.2f, 1}) {
        const Tree* const trees[] = {&tree};
        const auto png = asset::write_png(static_cast<std::uint32_t>(tree.pixels().x),
                                          static_cast<std::uint32_t>(tree.pixels().y), draw(trees, ground));
        if (!png) throw std::runtime_error(png.error());
        std::ofstream(path, std::ios::binary)
            .write(reinterpret_cast<const char*>(png->data()), static_cast<std::streamsize>(png->size()));
    }

    std::unique_ptr<gpu::Device> device;
    render::Renderer renderer;
    Painter painter;
    std::uint64_t frame = 0;

  private:
    static std::unique_ptr<gpu::Device> open(std::optional<gpu::Backend> backend) {
        auto opened = gpu::open({.backend = backend, .checks = true});
        if (!opened) throw std::runtime_error(opened.error());
        return std::move(*opened);
    }
};

}  // namespace engine::ui

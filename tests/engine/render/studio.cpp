#include "engine/render/studio.hpp"

#include <cstdlib>
#include <fstream>
#include <gtest/gtest.h>
#include <iterator>

#include "engine/asset/png.hpp"

namespace engine::render {

namespace {

std::vector<std::uint8_t> without_alpha(std::span<const std::uint8_t> rgba) {
    std::vector<std::uint8_t> rgb;
    for (std::size_t i = 0; i + 3 < rgba.size(); i += 4) rgb.insert(rgb.end(), {rgba[i], rgba[i + 1], rgba[i + 2]});
    return rgb;
}

void write(const std::string& path, const std::vector<std::uint8_t>& rgb) {
    const auto png = asset::write_png(Studio::width, Studio::height, rgb);
    ASSERT_TRUE(png) << png.error();
    std::ofstream(path, std::ios::binary)
        .write(reinterpret_cast<const char*>(png->data()), static_cast<std::streamsize>(png->size()));
}

std::vector<std::uint8_t> read(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    const std::vector<char> bytes{std::istreambuf_iterator<char>(file), {}};
    const auto image = asset::read_png({reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()});
    EXPECT_TRUE(image) << path << ": " << image.error();
    return image ? without_alpha(image->pixels) : std::vector<std::uint8_t>{};
}

}  // namespace

Studio::Studio(gpu::Backend backend, bool checks) {
    auto opened = gpu::open({.backend = backend, .checks = checks});
    if (!opened) throw std::runtime_error(opened.error());
    device = std::move(*opened);
    renderer = std::make_unique<Renderer>(*device);
}

Studio::~Studio() = default;

Picture Studio::picture(std::uint32_t side, asset::PixelFormat format,
                        std::uint32_t (*pixel)(std::uint32_t, std::uint32_t)) {
    asset::Image image{.width = side, .height = side, .format = format, .sampling = {.repeat = true}};
    for (std::uint32_t y = 0; y < side; ++y)
        for (std::uint32_t x = 0; x < side; ++x)
            for (int shift : {24, 16, 8, 0}) image.pixels.push_back(static_cast<std::uint8_t>(pixel(x, y) >> shift));
    return renderer->make_picture(image);
}

std::vector<std::uint8_t> Studio::draw(const Frame& frame) {
    const gpu::Texture screen = renderer->make_screen(width, height);
    renderer->draw(frame, screen);
    const auto pixels = device->read(screen);
    return without_alpha({reinterpret_cast<const std::uint8_t*>(pixels.data()), pixels.size()});
}

void Studio::expect_picture(const Frame& frame, const std::string& name) {
    const std::string kept = "tests/engine/render/pictures/" + name + ".png";
    const auto drawn = draw(frame);
    if (std::getenv("KEEP_PICTURES") && device->card().backend == gpu::Backend::vulkan) write(kept, drawn);
    const Difference difference = compare(drawn, read(kept));
    if (difference.mean < 1 && difference.visible < 0.005) return;
    const std::string seen = testing::TempDir() + name + "." + std::string(name_of(device->card().backend)) + ".png";
    write(seen, drawn);
    ADD_FAILURE() << name << " looks different: mean difference " << difference.mean << ", " << difference.visible * 100
                  << " % of it visibly; what was drawn: " << seen;
}

Difference compare(const std::vector<std::uint8_t>& a, const std::vector<std::uint8_t>& b) {
    if (a.size() != b.size()) return {255, 1};
    Difference difference;
    for (std::size_t i = 0; i < a.size(); i += 3) {
        int most = 0;
        for (std::size_t k = i; k < i + 3; ++k) {
            const int apart = std::abs(a[k] - b[k]);
            difference.mean += apart;
            most = std::max(most, apart);
        }
        difference.visible += most > 12;
    }
    difference.mean /= static_cast<double>(a.size());
    difference.visible /= static_cast<double>(a.size() / 3);
    return difference;
}

}  // namespace engine::render

#include "engine/render/mips.hpp"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>

namespace engine::render {

namespace {

constexpr std::size_t steps = 4096;

// The linear light of every byte, and the byte for every step of linear light.
struct Encoding {
    std::array<float, 256> light;
    std::array<std::uint8_t, steps + 1> byte;

    explicit Encoding(bool srgb) {
        const auto decode = [&](float v) {
            return !srgb ? v : v <= 0.04045f ? v / 12.92f : std::pow((v + 0.055f) / 1.055f, 2.4f);
        };
        for (std::size_t i = 0; i < light.size(); ++i) light[i] = decode(static_cast<float>(i) / 255);
        std::size_t nearest = 0;
        for (std::size_t i = 0; i <= steps; ++i) {
            const float wanted = static_cast<float>(i) / steps;
            while (nearest < 255 && light[nearest + 1] - wanted <= wanted - light[nearest]) ++nearest;
            byte[i] = static_cast<std::uint8_t>(nearest);
        }
    }
    std::uint8_t encode(float l) const { return byte[static_cast<std::size_t>(l * steps + 0.5f)]; }
};

void halve(const std::uint8_t* from, std::uint32_t width, std::uint32_t height, std::uint32_t channels, bool srgb,
           std::vector<std::uint8_t>& out) {
    static const Encoding colours(true), numbers(false);
    for (std::uint32_t y = 0; y < std::max(height / 2, 1u); ++y) {
        const std::size_t rows[] = {y * 2, std::min(y * 2 + 1, height - 1)};
        for (std::uint32_t x = 0; x < std::max(width / 2, 1u); ++x) {
            const std::size_t columns[] = {x * 2, std::min(x * 2 + 1, width - 1)};
            for (std::uint32_t c = 0; c < channels; ++c) {
                const Encoding& encoding = srgb && c < 3 ? colours : numbers;
                float sum = 0;
                for (const std::size_t row : rows)
                    for (const std::size_t column : columns)
                        sum += encoding.light[from[(row * width + column) * channels + c]];
                out.push_back(encoding.encode(sum / 4));
            }
        }
    }
}

}  // namespace

asset::Image with_mips(const asset::Image& image) {
    asset::Image out = image;
    out.pixels.clear();
    out.mip_levels = static_cast<std::uint32_t>(std::bit_width(std::max({image.width, image.height, 1u})));
    const std::uint32_t channels = bytes_per_pixel(image.format);
    const std::size_t layer_size = std::size_t{image.width} * image.height * channels;
    out.pixels.reserve(layer_size * image.layers * 4 / 3 + 64 * image.layers);
    for (std::uint32_t layer = 0; layer < image.layers; ++layer) {
        std::size_t from = out.pixels.size();
        out.pixels.insert(out.pixels.end(), image.pixels.begin() + static_cast<std::ptrdiff_t>(layer * layer_size),
                          image.pixels.begin() + static_cast<std::ptrdiff_t>((layer + 1) * layer_size));
        std::uint32_t width = image.width, height = image.height;
        for (std::uint32_t mip = 1; mip < out.mip_levels; ++mip) {
            std::vector<std::uint8_t> smaller;
            halve(out.pixels.data() + from, width, height, channels, image.format == asset::PixelFormat::rgba8_srgb,
                  smaller);
            from = out.pixels.size();
            out.pixels.insert(out.pixels.end(), smaller.begin(), smaller.end());
            width = std::max(width / 2, 1u);
            height = std::max(height / 2, 1u);
        }
    }
    return out;
}

}  // namespace engine::render

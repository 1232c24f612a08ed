#include "engine/ui/letters.hpp"

#include <algorithm>
#include <cmath>

namespace engine::ui {

GlyphAtlas::GlyphAtlas(gpu::Device& device, const text::Font& font)
    : device_(device),
      font_(font),
      texture_(device.make_texture({.format = gpu::Format::r8, .width = side, .height = side})) {}

void GlyphAtlas::start_again() {
    spots_.clear();
    x_ = y_ = row_ = 0;
    full_ = false;
}

GlyphAtlas::Spot GlyphAtlas::find(char32_t letter, float pixels, std::uint32_t quarter) {
    const auto size = static_cast<std::uint64_t>(std::lround(pixels * 4));
    const std::uint64_t key = std::uint64_t{letter} << 32 | size << 2 | quarter;
    if (const auto found = spots_.find(key); found != spots_.end()) return found->second;

    font_.draw(letter, static_cast<float>(size) / 4, static_cast<float>(quarter) / 4, drawn_);
    // An empty border around each letter keeps its neighbours out when it is rotated.
    const std::uint32_t width = drawn_.width + 2, height = drawn_.height + 2;
    if (x_ + width > side) {
        x_ = 0;
        y_ += row_;
        row_ = 0;
    }
    if (y_ + height > side || width > side) {
        full_ = true;
        return {};
    }
    Spot spot{.width = static_cast<std::uint16_t>(drawn_.width),
              .height = static_cast<std::uint16_t>(drawn_.height),
              .left = static_cast<std::int16_t>(drawn_.left),
              .top = static_cast<std::int16_t>(drawn_.top)};
    if (!drawn_.cover.empty()) {
        spot.x = static_cast<std::uint16_t>(x_ + 1);
        spot.y = static_cast<std::uint16_t>(y_ + 1);
        std::vector<std::uint8_t> framed(std::size_t{width} * height);
        for (std::uint32_t row = 0; row < drawn_.height; ++row)
            std::copy_n(drawn_.cover.begin() + row * drawn_.width, drawn_.width,
                        framed.begin() + (row + 1) * width + 1);
        device_.write(texture_, {x_, y_, width, height}, gpu::bytes_of(framed));
        x_ += width;
        row_ = std::max(row_, height);
    }
    spots_.emplace(key, spot);
    return spot;
}

}  // namespace engine::ui

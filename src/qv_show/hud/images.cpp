#include "qv_show/hud/images.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace qv_show {

namespace {

constexpr float pi = std::numbers::pi_v<float>;

struct Pixel {
    float grey = 1, alpha = 0;
};

float covered(float depth) { return std::clamp(depth + 0.5f, 0.0f, 1.0f); }

template <class Paint>
HudImages::Picture painted(std::uint32_t width, std::uint32_t height, Paint paint) {
    engine::asset::Image image{.width = width, .height = height};
    image.pixels.reserve(std::size_t{width} * height * 4);
    const auto byte = [](float share) {
        return static_cast<std::uint8_t>(std::lround(std::clamp(share, 0.0f, 1.0f) * 255));
    };
    for (std::uint32_t row = 0; row < height; ++row)
        for (std::uint32_t column = 0; column < width; ++column) {
            const Pixel pixel = paint(static_cast<float>(column) + 0.5f, static_cast<float>(row) + 0.5f);
            const std::uint8_t grey = byte(pixel.grey);
            image.pixels.insert(image.pixels.end(), {grey, grey, grey, byte(pixel.alpha)});
        }
    return HudImages::Picture(std::move(image));
}

Pixel band_pixel(float column, float row) {
    constexpr float outer = 130, rim = 1.5f, dark = 0.1f;
    const float x = column / 2 - 60, y = row / 2 - 133;
    const float from_middle = std::hypot(x, y);
    const float along = std::asin(x / from_middle) / std::asin(57.0f / outer);
    if (std::abs(along) >= 1) return {dark, 0};
    const float inner = outer - 13 * (1 - along * along);
    const float band = covered(2 * std::min(outer - from_middle, from_middle - inner));
    const float whole = covered(2 * std::min(outer + rim - from_middle, from_middle - inner + rim));
    return {whole > 0 ? 0.9f * band / whole + dark : dark, whole};
}

// The radiation trefoil, with a radius of 1.
bool in_trefoil(float x, float y) {
    const float far = std::hypot(x, y);
    if (far <= 0.22f) return true;
    if (far < 0.32f || far > 1) return false;
    const float angle = std::atan2(-y, x);
    return std::ranges::any_of(std::array{-pi / 2, pi / 6, pi * 5 / 6},
                               [&](float blade) { return std::abs(std::remainder(angle - blade, 2 * pi)) <= pi / 6; });
}

Pixel cartridge_pixel(float column, float row) {
    int shape = 0, marked = 0;
    for (int sample = 0; sample < 16; ++sample) {
        const float x = (column - 0.5f + (static_cast<float>(sample % 4) + 0.5f) / 4) / 2;
        const float y = (row - 0.5f + (static_cast<float>(sample / 4) + 0.5f) / 4) / 2 - 11;
        const float nose = (x - 34) / 16;
        const bool in_case = x >= 5 && x < 34 && std::abs(y) <= 8;
        const bool in_rim = x >= 2 && x < 5 && std::abs(y) <= 9;
        const bool in_nose = nose >= 0 && nose < 1 && std::abs(y) <= 7 * std::sqrt(1 - nose * nose);
        shape += in_case || in_rim || in_nose;
        marked += in_case && in_trefoil((x - 19.5f) / 6.5f, y / 6.5f);
    }
    return {1 - 0.9f * static_cast<float>(marked) / static_cast<float>(std::max(shape, 1)),
            static_cast<float>(shape) / 16};
}

Pixel splat_pixel(float column, float row) {
    const float x = column / 128 - 1, y = row / 128 - 1, angle = std::atan2(y, x);
    const float reach = 0.84f + 0.08f * std::sin(3 * angle + 0.6f) + 0.05f * std::sin(5 * angle + 2.1f) +
                        0.03f * std::sin(7 * angle + 4);
    const float out = std::clamp((std::hypot(x, y) / reach - 0.4f) / 0.6f, 0.0f, 1.0f);
    const float mottled = 0.88f + 0.12f * std::sin(2.3f * x + 0.7f) * std::sin(2.9f * y + 1.9f);
    return {1, mottled * (1 - out * out * (3 - 2 * out))};
}

Pixel edges_pixel(float column, float row) {
    const float x = column / 80 - 1, y = row / 45 - 1;
    return {1, 1 - (1 - std::pow(x, 8.0f)) * (1 - std::pow(y, 8.0f))};
}

Pixel wash_pixel(float column, float row) {
    const float far = std::clamp((std::hypot(column / 80 - 1, row / 45 - 1) - 0.2f) / 0.9f, 0.0f, 1.0f);
    return {1, far * far * (3 - 2 * far)};
}

struct Point {
    float x = 0, y = 0;
};

// The signed distance of a point from a polygon: negative inside.
template <std::size_t count>
float signed_distance(const std::array<Point, count>& corners, Point p) {
    float nearest = 1e9f;
    bool inside = false;
    for (std::size_t i = 0, j = count - 1; i < count; j = i++) {
        const Point a = corners[i], b = corners[j], edge{b.x - a.x, b.y - a.y}, way{p.x - a.x, p.y - a.y};
        const float along =
            std::clamp((way.x * edge.x + way.y * edge.y) / (edge.x * edge.x + edge.y * edge.y), 0.0f, 1.0f);
        nearest = std::min(nearest, std::hypot(way.x - edge.x * along, way.y - edge.y * along));
        if ((a.y > p.y) != (b.y > p.y) && p.x < a.x + edge.x * (p.y - a.y) / edge.y) inside = !inside;
    }
    return inside ? -nearest : nearest;
}

Pixel arrow_pixel(float column, float row) {
    constexpr std::array<Point, 4> head{{{0, -0.92f}, {0.74f, 0.86f}, {0, 0.42f}, {-0.74f, 0.86f}}};
    const float far = signed_distance(head, {column / 24 - 1, row / 24 - 1});
    return {0.08f + 0.92f * covered(-24 * (far + 0.16f)), covered(-24 * far)};
}

Pixel mate_pixel(float column, float row) {
    constexpr std::array<Point, 4> wedge{{{0, 0}, {0.5f, -0.78f}, {0, -0.56f}, {-0.5f, -0.78f}}};
    const float far = signed_distance(wedge, {column / 24 - 1, row / 24 - 1});
    return {0.04f + 0.96f * covered(-24 * far), covered(-24 * (far - 0.09f))};
}

// A disc that a shadow half covers.
Pixel dark_sign_pixel(float column, float row) {
    const float x = column / 20 - 1, y = row / 20 - 1, far = std::hypot(x, y);
    const float light = std::min(0.74f - far, std::hypot(x - 0.34f, y + 0.24f) - 0.62f);
    return {0.06f + 0.94f * covered(20 * light), covered(20 * (0.94f - far))};
}

}  // namespace

HudImages paint_hud_images() {
    constexpr std::uint32_t veil_width = 240;
    return {.band = painted(240, 60, band_pixel),
            .cartridge = painted(104, 44, cartridge_pixel),
            .splat = painted(256, 256, splat_pixel),
            .edges = painted(160, 90, edges_pixel),
            .wash = painted(160, 90, wash_pixel),
            .arrow = painted(48, 48, arrow_pixel),
            .dark_sign = painted(40, 40, dark_sign_pixel),
            .mate = painted(48, 48, mate_pixel),
            .veil = painted(veil_width, 1, [](float column, float) {
                return Pixel{1, 1 - column / veil_width};
            })};
}

}  // namespace qv_show

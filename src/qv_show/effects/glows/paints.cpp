#include "qv_show/effects/glows/paints.hpp"

#include <algorithm>
#include <cmath>
#include <functional>

#include "brenic_api/image.hpp"
#include "engine/asset/library.hpp"
#include "engine/render/mips.hpp"

namespace qv_show::effects {

namespace {

using engine::pi;
using engine::Vec2;
using engine::Vec3;
using engine::Vec4;
using engine::asset::Image;

float square(float a) { return a * a; }

Image white(std::uint32_t width, std::uint32_t height, const std::function<float(float u, float v)>& opacity) {
    Image image{.width = width, .height = height};
    image.format = engine::asset::PixelFormat::rgba8;
    image.sampling.repeat = true;
    for (std::uint32_t row = 0; row < height; ++row)
        for (std::uint32_t column = 0; column < width; ++column) {
            const float value = opacity((static_cast<float>(column) + 0.5f) / static_cast<float>(width),
                                        (static_cast<float>(row) + 0.5f) / static_cast<float>(height));
            image.pixels.insert(image.pixels.end(), 3, 255);
            image.pixels.push_back(static_cast<std::uint8_t>(std::lround(std::clamp(value, 0.0f, 1.0f) * 255)));
        }
    return engine::render::with_mips(image);
}

// A sharp front at `front`, with a tail behind it.
float wave(float v, float front, float sharpness, float tail) {
    const float behind = v - front - std::floor(v - front);
    return std::max(std::exp(-square((1 - behind) / sharpness)), behind < 0.5f ? std::exp(-behind / tail) : 0);
}

float softness(float u, float v) {
    const float out = square(2 * u - 1) + square(2 * v - 1);
    return (0.25f * std::exp(-2.5f * out) + 0.75f * std::exp(-9 * out)) * std::max(1 - out, 0.0f);
}

}  // namespace

Image honeycomb() {
    constexpr float width = 1.7320508f, height = 3, edge = width / 2;
    return white(128, 222, [](float u, float v) {
        // The middles of the cells are two lattices, one in the gaps of the other.
        const auto off = [&](float shift) {
            const float x = u * width - shift * width, y = v * height - shift * height;
            return Vec2{x - std::round(x / width) * width, y - std::round(y / height) * height};
        };
        const Vec2 one = off(0), other = off(0.5f);
        const bool first = std::hypot(one.x, one.y) <= std::hypot(other.x, other.y);
        const Vec2 d = first ? one : other;
        const float out =
            std::max({std::abs(edge * d.y - 0.5f * d.x), std::abs(0.5f * d.x + edge * d.y), std::abs(d.x)});
        const float in = std::clamp(1 - out / edge, 0.0f, 1.0f);
        return square(1 - std::min(in / 0.1f, 1.0f)) + 0.3f * (1 - std::min(in / 0.4f, 1.0f)) + 0.08f +
               0.1f * (first ? 0.25f : 0.75f);
    });
}

Image waves() {
    return white(4, 256, [](float, float v) {
        const float ripple = (std::cos(v * 96 * 2 * pi) * 0.5f + 0.5f) * 0.08f;
        return wave(v, 0.68f, 0.015f, 0.05f) * 0.45f + wave(v, 0.2f, 0.02f, 0.1f) + ripple;
    });
}

Image soft_cloud() { return white(64, 64, softness); }

// Split between colour and opacity: with eight bits alone, a large one would show steps.
Image soft_glow() {
    Image image = white(128, 128, [](float u, float v) { return std::sqrt(softness(u, v)); });
    for (std::size_t i = 0; i < image.pixels.size(); i += 4) std::fill_n(&image.pixels[i], 3, image.pixels[i + 3]);
    return image;
}

Image soft_ball() {
    return white(128, 128,
                 [](float u, float v) { return std::sqrt(std::max(1 - square(2 * u - 1) - square(2 * v - 1), 0.0f)); });
}

Image splash() {
    return white(64, 64, [](float u, float v) {
        const float x = 2 * u - 1, y = 2 * v - 1, out = std::hypot(x, y), angle = std::atan2(y, x);
        const float edge = 0.75f * (0.55f + 0.12f * std::sin(5 * angle) + 0.08f * std::sin(9 * angle + 1.3f) +
                                    0.05f * std::sin(17 * angle + 0.4f));
        return 0.45f * std::exp(-14 * out * out) + 0.55f * (1 - std::clamp((out - edge) / 0.18f, 0.0f, 1.0f));
    });
}

Image streaks() {
    struct Streak {
        float middle, width, start, length;
    };
    constexpr Streak all[] = {
        {0.3830252f, 0.020901961f, 0.9372549f, 0.33235294f},  {0.21282913f, 0.01745098f, 0.46666667f, 0.46686274f},
        {0.6658264f, 0.027866669f, 0.87058824f, 0.41470587f}, {0.49585435f, 0.024415687f, 0.4f, 0.5492157f},
        {0.9488516f, 0.018768627f, 0.8039216f, 0.49843138f},  {0.77865547f, 0.015317648f, 0.3372549f, 0.28156862f},
    };
    const auto share = [](float a) { return a - std::floor(a); };
    const auto across = [&](float u, float middle, float width) {
        return std::exp(-square((share(u - middle + 0.5f) - 0.5f) / width));
    };
    return white(96, 96, [&](float u, float v) {
        float light = 0.16f + 0.06f * std::sin(2 * pi * (u + 2 * v));
        if (v < 0.25f) light += across(u, 0.042857144f, 0.014f) * (1 - 2 * v) * square(std::sin(4 * pi * v));
        for (const Streak& streak : all) {
            const float up = share(v - streak.start) / streak.length;
            if (up < 1) light += across(u, streak.middle, streak.width) * (1 - 0.5f * up) * square(std::sin(pi * up));
        }
        return light;
    });
}

Image whirl() {
    constexpr std::uint32_t side = 256;
    constexpr Vec3 night{0.012f, 0.004f, 0.04f}, violet{0.42f, 0.2f, 1}, pale{0.82f, 0.66f, 1};
    Image image{.width = side, .height = side};
    for (std::uint32_t row = 0; row < side; ++row)
        for (std::uint32_t column = 0; column < side; ++column) {
            const auto place = [](std::uint32_t texel) { return (2 * static_cast<float>(texel) + 1) / side - 1; };
            const float x = place(column), y = place(row), out = std::hypot(x, y);
            const float arms = 0.5f + 0.5f * std::sin(3 * std::atan2(y, x) + 9 * std::log(out + 0.15f));
            const float rim = std::exp(-square((out - 0.93f) / 0.035f)), glow = std::exp(-(1 - out) / 0.14f);
            const Vec3 colour = night + violet * (0.4f * square(square(arms)) * out + 0.35f * glow) + pale * rim;
            for (std::size_t i = 0; i < 3; ++i)
                image.pixels.push_back(static_cast<std::uint8_t>(
                    std::lround(255 * brenic_api::srgb_from_linear(std::clamp(colour[i], 0.0f, 1.0f)))));
            const float whole = std::clamp((1 - out) / 0.03f, 0.0f, 1.0f) * (0.86f + 0.14f * square(out));
            image.pixels.push_back(static_cast<std::uint8_t>(std::lround(255 * whole)));
        }
    return engine::render::with_mips(image);
}

engine::scene::Handle<Image> make_texture(const engine::ecs::View& view, Image (*picture)()) {
    return view.write<engine::asset::Library>()->unmarked().make<Image>(picture);
}

std::array<Vec4, 2> rotated_uv(float angle) {
    const float c = std::cos(angle), s = std::sin(angle);
    return {{{c, -s, 0.5f - 0.5f * (c - s), 0}, {s, c, 0.5f - 0.5f * (s + c), 0}}};
}

std::array<Vec4, 2> honeycomb_uv(float moved) {
    return {{{1 / 1.4f, 0, 0, 0}, {0, -1 / (1.4f * 1.7320508f), moved, 0}}};
}

engine::scene::Material light_of(Vec3 colour, engine::scene::Handle<Image> picture) {
    engine::scene::Material light;
    light.base_colour = engine::with_w(colour, 1);
    light.base_image = std::move(picture);
    light.alpha_mode = engine::render::AlphaMode::add;
    light.lit = light.fog = false;
    light.cull = engine::gpu::Cull::none;
    return light;
}

engine::scene::Material fading_near_eye(engine::scene::Material light, float left) {
    light.stages.fragment = "shine";
    light.custom[0] = {near_fade_end, near_fade_start, left, 0};
    return light;
}

}  // namespace qv_show::effects

#include "brenic_api/image.hpp"

#include <algorithm>
#include <array>
#include <cmath>

#include "qv_base/numbers.hpp"

namespace brenic_api {

namespace {

constexpr std::uint32_t steps = 4096;

std::array<std::uint8_t, steps + 1> make_table() {
    std::array<std::uint8_t, steps + 1> table{};
    for (std::uint32_t i = 0; i < steps; ++i) {
        float s = srgb_from_linear(static_cast<float>(i) / steps);
        table[i] = qv_base::saturate<std::uint8_t>(qv_base::round_half_away(s * 255));
    }
    table[steps] = 255;
    return table;
}

}  // namespace

float srgb_from_linear(float x) { return x <= 0.0031308f ? 12.92f * x : 1.055f * std::pow(x, 1 / 2.4f) - 0.055f; }

float linear_from_srgb(float x) { return x <= 0.04045f ? x / 12.92f : std::pow((x + 0.055f) / 1.055f, 2.4f); }

std::uint32_t srgb8(engine::Vec3 linear) {
    static const auto table = make_table();
    auto channel = [&](float c) -> std::uint32_t {
        float inside = c > 0 ? std::min(c, 1.0f) : 0;  // NaN is black
        return table[qv_base::saturate<std::uint32_t>(qv_base::round_half_away(inside * steps))];
    };
    return channel(linear.x) | channel(linear.y) << 8 | channel(linear.z) << 16 | 0xFF000000;
}

}  // namespace brenic_api

#include "engine/render/sky_light.hpp"

#include <algorithm>
#include <cmath>

namespace engine::render {

namespace {

// The direction of a point on a face of the cube: u to the right and v down, from -1 to 1.
Vec3 way_to(std::size_t layer, float u, float v) {
    const Vec3 ways[] = {{1, -v, u}, {-1, -v, -u}, {u, 1, -v}, {u, -1, v}, {u, -v, -1}, {-u, -v, 1}};
    return ways[layer];
}

std::array<float, 9> harmonics_of(Vec3 d) {
    return {0.282095f,
            0.488603f * d.y,
            0.488603f * d.z,
            0.488603f * d.x,
            1.092548f * d.x * d.y,
            1.092548f * d.y * d.z,
            0.315392f * (3 * d.z * d.z - 1),
            1.092548f * d.x * d.z,
            0.546274f * (d.x * d.x - d.y * d.y)};
}

std::array<float, 256> light_of_bytes() {
    std::array<float, 256> out;
    for (std::size_t i = 0; i < out.size(); ++i) {
        const float x = static_cast<float>(i) / 255;
        out[i] = x <= 0.04045f ? x / 12.92f : std::pow((x + 0.055f) / 1.055f, 2.4f);
    }
    return out;
}

}  // namespace

Ambient light_of(const asset::Image& faces, float brightness) {
    static const std::array<float, 256> light = light_of_bytes();
    const std::uint32_t side = faces.width, stride = std::max(side / 256, 1U);
    const float texel = 2 / static_cast<float>(side), area = texel * texel * static_cast<float>(stride * stride);
    const std::size_t face = faces.pixels.size() / 6;  // in bytes, with its mips
    Ambient out;
    for (std::size_t layer = 0; layer < 6; ++layer)
        for (std::uint32_t y = stride / 2; y < side; y += stride)
            for (std::uint32_t x = stride / 2; x < side; x += stride) {
                const Vec3 way = way_to(layer, (static_cast<float>(x) + 0.5f) * texel - 1,
                                        (static_cast<float>(y) + 0.5f) * texel - 1);
                const float far = length(way), seen_area = area / (far * far * far);
                const std::uint8_t* p = &faces.pixels[layer * face + (std::size_t{y} * side + x) * 4];
                const Vec3 arriving = Vec3{light[p[0]], light[p[1]], light[p[2]]} * (brightness * seen_area);
                const std::array<float, 9> shares = harmonics_of(way / far);
                for (std::size_t i = 0; i < 9; ++i) out.harmonics[i] += arriving * shares[i];
            }
    return out;
}

}  // namespace engine::render

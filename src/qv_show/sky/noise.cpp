#include "qv_show/sky/noise.hpp"

#include <array>
#include <cmath>

namespace qv_show::sky {

float noise(engine::Vec3 at, std::uint32_t seed) {
    constexpr std::array<std::uint32_t, 3> steps{0x9E3779B9, 2048144777, 1028477379};
    std::array<std::array<std::uint32_t, 2>, 3> keys{};  // of the two cells along each axis
    engine::Vec3 t;
    for (std::size_t a = 0; a < 3; ++a) {
        const float cell = std::floor(at[a]), part = at[a] - cell;
        const auto key = static_cast<std::uint32_t>(static_cast<std::int32_t>(cell)) * steps[a];
        keys[a] = {key, key + steps[a]};
        t[a] = part * part * (3 - 2 * part);
    }
    float sum = 0;
    for (std::size_t corner = 0; corner < 8; ++corner) {
        const std::size_t x = corner & 1, y = corner >> 1 & 1, z = corner >> 2;
        const float share = (x ? t.x : 1 - t.x) * (y ? t.y : 1 - t.y) * (z ? t.z : 1 - t.z);
        sum += share * hashed(seed ^ keys[0][x] ^ keys[1][y] ^ keys[2][z]);
    }
    return sum;
}

float fractal_noise(engine::Vec3 at, std::uint32_t seed, int octaves) {
    float sum = 0, weight = 1, all = 0;
    for (int octave = 0; octave < octaves; ++octave, weight /= 2, at *= 2.03f) {
        sum += weight * noise(at, seed + static_cast<std::uint32_t>(octave));
        all += weight;
    }
    return sum / all;
}

}  // namespace qv_show::sky

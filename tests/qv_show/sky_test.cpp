#include "qv_show/sky/sky.hpp"

#include <cmath>
#include <gtest/gtest.h>

#include "qv_base/invariant.hpp"

namespace qv_show::sky {
namespace {

TEST(Sky, IsTheSameForTheSameSeedAndHasNoSeams) {
    constexpr std::uint32_t side = 64;
    const auto sky = paint(pattern_of(7), side);
    EXPECT_EQ(sky.pixels, paint(pattern_of(7), side).pixels);
    EXPECT_NE(sky.pixels, paint(pattern_of(8), side).pixels);

    // The right side of the face +x is the left side of the face +z.
    const auto texel = [&](std::uint32_t face, std::uint32_t column, std::uint32_t row) {
        return &sky.pixels[face * (sky.pixels.size() / 6) + (std::size_t{row} * side + column) * 4];
    };
    int differing = 0;
    for (std::uint32_t row = 0; row < side; ++row)
        for (std::size_t channel = 0; channel < 4; ++channel)
            differing += std::abs(texel(0, side - 1, row)[channel] - texel(5, 0, row)[channel]) > 24;
    EXPECT_LE(differing, 8);
    EXPECT_THROW(paint(pattern_of(7), 24), qv_base::InvariantBroken);
}

TEST(Sky, ItsLargeObjectsStandApart) {
    for (std::uint64_t seed = 0; seed < 200; ++seed) {
        const Pattern pattern = pattern_of(seed);
        ASSERT_GE(pattern.galaxies.size(), 2U);
        EXPECT_GE(pattern.galaxies[0].radius, pattern.galaxies[1].radius);
        for (const Galaxy& galaxy : pattern.galaxies) {
            const float apart = std::acos(dot(galaxy.towards, pattern.hole.towards));
            EXPECT_GT(apart, 1.25f * pattern.hole.radius + galaxy.radius * galaxy.extent()) << seed;
            EXPECT_NEAR(length(galaxy.axis), 1, 1e-4f);
        }
    }
}

}  // namespace
}  // namespace qv_show::sky

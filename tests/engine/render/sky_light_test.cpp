#include "engine/render/sky_light.hpp"

#include <gtest/gtest.h>

namespace engine::render {
namespace {

TEST(SkyLight, ComesFromWhereTheSkyIsBright) {
    asset::Image sky{.width = 32, .height = 32, .layers = 6, .cube = true};
    sky.pixels.assign(std::size_t{32} * 32 * 24, 255);
    const Ambient even = light_of(sky, 100), expected = Ambient::even({1, 1, 1}, 100);
    for (std::size_t i = 0; i < 9; ++i) EXPECT_NEAR(even.harmonics[i].x, expected.harmonics[i].x, 1) << i;

    // The third layer is overhead, the fifth one towards -z.
    const std::size_t layer = std::size_t{32} * 32 * 4;
    for (std::size_t i = 0; i < sky.pixels.size(); ++i) sky.pixels[i] = i / layer == 2 || i / layer == 4 ? 255 : 0;
    const Ambient corner = light_of(sky, 100);
    EXPECT_GT(corner.harmonics[1].x, 50);
    EXPECT_LT(corner.harmonics[2].x, -50);
    EXPECT_NEAR(corner.harmonics[3].x, 0, 1);
}

}  // namespace
}  // namespace engine::render

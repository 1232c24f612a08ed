#include "qv_show/phone/icons.hpp"

#include <gtest/gtest.h>

namespace qv_show::phone {
namespace {

using Pixel = std::array<int, 4>;

Pixel pixel(const Image& image, std::uint32_t x, std::uint32_t y) {
    const std::uint8_t* at = &image.pixels[std::size_t{4} * (y * image.width + x)];
    return {at[0], at[1], at[2], at[3]};
}

TEST(TouchIcons, AreWhiteLinesOnATint) {
    const Image fire = draw_fire();
    EXPECT_EQ(pixel(fire, 0, 0), (Pixel{255, 77, 51, 0}));
    EXPECT_EQ(pixel(fire, 120, 120), (Pixel{255, 255, 255, 217}));
    EXPECT_EQ(pixel(fire, 170, 170), (Pixel{255, 77, 51, 51}));

    const Image jump = draw_action(0);
    EXPECT_EQ(pixel(jump, 64, 10), (Pixel{26, 31, 41, 89}));
    EXPECT_EQ(pixel(jump, 64, 42), (Pixel{255, 255, 255, 242}));
    EXPECT_EQ(pixel(draw_action(5), 64, 64)[0], 255) << "the pupil is one point";

    const Image heal = draw_ability(1);
    EXPECT_EQ(pixel(heal, 2, 2)[3], 0);
    EXPECT_EQ(pixel(heal, 93, 78)[3], 77);
    EXPECT_EQ(pixel(heal, 93, 7)[3], 235) << "its edge";
}

}  // namespace
}  // namespace qv_show::phone

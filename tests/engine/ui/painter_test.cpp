#include "engine/ui/painter.hpp"

#include <gtest/gtest.h>

#include "engine/ui/sheet.hpp"

namespace engine::ui {
namespace {

class Painting : public testing::TestWithParam<gpu::Backend> {};
INSTANTIATE_TEST_SUITE_P(Backends, Painting, testing::Values(gpu::Backend::vulkan, gpu::Backend::opengl),
                         [](const auto& backend) { return std::string(gpu::name_of(backend.param)); });

TEST_P(Painting, DrawsBoxesPicturesAndLetters) {
    constexpr Vec4 red{1, 0, 0, 1}, half_blue{0, 0, 1, 0.5f};
    const asset::Handle<asset::Image> picture(
        {.width = 2, .height = 1, .sampling = {.nearest = true}, .pixels = {0, 255, 0, 255, 120, 130, 140, 255}});
    Tree back, front;
    back.begin({80, 40}, 1);
    back.box(
        {.width = units(20), .height = units(20), .border = sides(4), .fill = red, .edge = half_blue, .corner = 10});
    back.picture(picture, {1, 1, 1, 1}, {.width = units(20), .height = units(20)});
    back.text("█", {.size = 20, .shadow = {}}, {.pin = Pin{units(40), units(0)}});
    back.end();
    front.begin({80, 40}, 1);
    front.box({.width = units(10), .height = units(5), .pin = Pin{units(5), units(8)}, .scrolled = 0},
              [&] { front.box({.width = units(10), .height = units(30), .shrink = 0, .fill = half_blue}); });
    front.end();

    Sheet sheet(GetParam());
    const Tree* const trees[] = {&back, &front};
    const auto rgb = sheet.draw(trees, {0, 0, 0, 1});
    const auto pixel = [&](std::size_t x, std::size_t y) {
        return std::array<int, 3>{rgb[(y * 80 + x) * 3], rgb[(y * 80 + x) * 3 + 1], rgb[(y * 80 + x) * 3 + 2]};
    };
    using Colour = std::array<int, 3>;
    EXPECT_EQ(pixel(10, 6), (Colour{255, 0, 0}));
    EXPECT_EQ(pixel(0, 0), (Colour{0, 0, 0}));  // outside of the round corner
    const Colour mixed{127, 0, 128};
    for (std::size_t channel = 0; channel < 3; ++channel) {
        EXPECT_NEAR(pixel(10, 1)[channel], mixed[channel], 1) << "edge over fill";
        EXPECT_NEAR(pixel(10, 10)[channel], mixed[channel], 1) << "the front tree over the back one";
    }
    EXPECT_EQ(pixel(10, 14), (Colour{255, 0, 0}));  // what is scrolled is cut
    EXPECT_EQ(pixel(25, 10), (Colour{0, 255, 0}));
    for (std::size_t channel = 0; channel < 3; ++channel)
        EXPECT_NEAR(pixel(35, 10)[channel], 120 + 10 * static_cast<int>(channel), 1);  // as the picture has it
    EXPECT_EQ(pixel(50, 10), (Colour{242, 245, 255}));
    EXPECT_EQ(pixel(70, 30), (Colour{0, 0, 0}));
}

}  // namespace
}  // namespace engine::ui

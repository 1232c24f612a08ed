#include "engine/scene/drawing.hpp"

#include <gtest/gtest.h>

#include "engine/asset/shapes.hpp"
#include "engine/scene/tree.hpp"
#include "qv_base/invariant.hpp"

namespace engine::scene {
namespace {

struct Drawing : testing::Test {
    std::unique_ptr<gpu::Device> device = gpu::open({.backend = gpu::Backend::vulkan}).value();
    render::Renderer renderer{*device};
    app::App app;

    void SetUp() override {
        add_tree(app);
        add_drawing(app, {.device = device.get(), .renderer = &renderer, .width = 8, .height = 8});
    }
    // A square that fills the view of a camera at the origin of its layer.
    ecs::Entity add_square(Material material, std::uint64_t layers) {
        material.lit = false;
        material.alpha_mode = render::AlphaMode::opaque;
        return app.world.spawn(Transform{{0, 0, -2}}, Layers{layers},
                               Drawn{Handle(asset::box({4, 4, 0.1f})), Handle(std::move(material))});
    }
    ecs::Entity add_camera(std::uint64_t layers, Handle<asset::Image> into = {}) {
        Camera camera{.into = std::move(into)};
        camera.lens.layers = layers;
        camera.lens.tone = render::ToneCurve::none;
        camera.lens.smoothing = render::Smoothing::none;
        camera.lens.dither = false;
        return app.world.spawn(Transform{}, camera);
    }
    // Red, green and blue in the middle of the screen.
    std::array<int, 3> middle() {
        app.frame();
        auto pixels = device->read(app.world.get<Canvas>()->screen);
        auto at = [&](std::size_t c) { return std::to_integer<int>(pixels[(4 * 8 + 4) * 4 + c]); };
        return {at(0), at(1), at(2)};
    }
};

Material plain(Vec4 colour) {
    Material out;
    out.base_colour = colour;
    return out;
}

TEST_F(Drawing, FollowsWhatChanges) {
    auto square = add_square(plain({1, 0, 0, 1}), 1);
    add_camera(1);
    EXPECT_EQ(middle(), (std::array{255, 0, 0}));
    app.world.get<Drawn>(square)->material.edit().base_colour = {0, 0, 1, 1};
    EXPECT_EQ(middle(), (std::array{0, 0, 255}));
    app.world.edit<Drawn>(square)->colour = {1, 1, 0, 1};
    EXPECT_EQ(middle(), (std::array{0, 0, 0}));
    app.world.put(square, Visibility::hidden);
    EXPECT_EQ(middle(), (std::array{0, 0, 0}));
}

TEST_F(Drawing, AMeshWithoutItsCornersIsChangedAsAWhole) {
    asset::Mesh box = asset::box({4, 4, 0.1f});
    box.only_for_drawing = true;
    const Handle mesh(std::move(box));
    app.world.spawn(Transform{{0, 0, -2}}, Drawn{mesh, Handle(plain({1, 0, 0, 1}))});
    add_camera(1);
    app.frame();
    mesh.edit() = asset::sphere(1, 1);
    app.frame();
    mesh.edit().only_for_drawing = true;
    app.frame();
    mesh.edit().bounds = {};
    EXPECT_THROW(app.frame(), qv_base::InvariantBroken);
}

TEST_F(Drawing, WaitsForPicturesThatAreLoading) {
    auto picture = std::make_shared<asset::Asset<asset::Image>>();
    picture->state = asset::LoadState::loading;
    Material material = plain({1, 1, 1, 1});
    material.base_image = Handle(picture);
    add_square(material, 1);
    add_camera(1);
    EXPECT_EQ(middle(), (std::array{0, 0, 0}));
    picture->value = {.width = 1, .height = 1, .pixels = {0, 255, 0, 255}};
    picture->state = asset::LoadState::loaded;
    EXPECT_EQ(middle(), (std::array{0, 255, 0}));
}

TEST_F(Drawing, ACameraFillsAPictureThatAnotherSees) {
    Handle screen(asset::Image{.width = 4, .height = 4, .pixels = std::vector<std::uint8_t>(64)});
    Material shows = plain({1, 1, 1, 1});
    shows.base_image = screen;
    add_square(plain({0, 1, 0, 1}), 2);
    add_square(shows, 1);
    add_camera(2, screen);
    add_camera(1);
    middle();
    EXPECT_EQ(middle(), (std::array{0, 255, 0}));
}

}  // namespace
}  // namespace engine::scene

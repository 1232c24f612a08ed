#include <algorithm>
#include <cstdlib>
#include <gtest/gtest.h>
#include <malloc.h>

#include "engine/asset/gltf.hpp"
#include "engine/asset/shapes.hpp"
#include "engine/scene/animation.hpp"
#include "engine/scene/drawing.hpp"
#include "engine/scene/tree.hpp"
#include "qv_base/files.hpp"

namespace engine::scene {
namespace {

// This includes the memory of software renderers.
std::size_t bytes_in_use() {
    struct mallinfo2 all = mallinfo2();
    return all.uordblks + all.hblkhd;
}

// A room with pictures, glass, lamps, a sun and an animated figure: everything is new each time, and large enough for a
// leak to stand out from what the card's driver keeps for a while.
std::vector<ecs::Entity> build_scene(ecs::World& world, const std::string& fighter, int number) {
    Material picture, glass;
    picture.base_image =
        Handle(asset::Image{.width = 256, .height = 256, .pixels = std::vector<std::uint8_t>(256 * 256 * 4, 200)});
    glass.base_colour = {1, 1, static_cast<float>(number % 7) / 7, 0.5f};
    glass.alpha_mode = render::AlphaMode::blend;
    auto bytes = std::span(reinterpret_cast<const std::uint8_t*>(fighter.data()), fighter.size());
    return {world.spawn(Transform{{0, 0, -5}}, Drawn{Handle(asset::sphere(1, 4)), Handle(picture)}),
            world.spawn(Transform{{1, 0, -4}}, Drawn{Handle(asset::box({1, 1, 1})), Handle(glass)}),
            world.spawn(Transform{{0, 2, -4}}, Lamp{}),
            world.spawn(looking_at({3, 9, 3}, {0, 0, -5}), Sun{{.shadows = render::ShadowRules{.size = 256}}}),
            world.spawn(Transform{{-1, -1, -4}}, ModelRoot{Handle(make_model(asset::read_model(bytes).value()))}),
            world.spawn(Transform{}, Camera{})};
}

class SceneChanges : public testing::TestWithParam<gpu::Backend> {};

TEST_P(SceneChanges, LeaveNothingBehind) {
    auto device = gpu::open({.backend = GetParam()});
    if (!device) GTEST_SKIP() << device.error();
    const std::string fighter = qv_base::read_file("assets/models/fighters/humans.glb").value();
    render::Renderer renderer(**device);
    app::App app;
    add_tree(app);
    add_models(app);
    add_animation(app);
    add_drawing(app, {.device = device->get(), .renderer = &renderer, .width = 32, .height = 18});

    // Pipelines are made in the background and stay; on a busy machine they come late.
    const auto first = build_scene(app.world, fighter, 0);
    app.frame();
    app.world.insert(Rehearsing{});
    while (app.world.get<Rehearsing>() != nullptr) app.frame();
    for (ecs::Entity entity : first) app.world.despawn(entity);

    // SCENE_CHANGES=1000 runs longer. A driver's work buffers of almost 5 MB come and go, so the minimum of each half
    // counts, and they may differ by one buffer. On a busy machine the driver takes a few more and keeps them: the next
    // round then starts with them, while a real leak adds up in every round.
    constexpr std::size_t buffer = 6'000'000;
    const char* wished = std::getenv("SCENE_CHANGES");
    const int changes = wished != nullptr ? std::atoi(wished) : 100;
    std::size_t early = 0, late = SIZE_MAX;
    for (int round = 0; round < 5 && late >= early + buffer; ++round) {
        early = late = SIZE_MAX;
        for (int change = 1; change <= changes; ++change) {
            auto scene = build_scene(app.world, fighter, change);
            app.frame();
            app.frame();
            for (ecs::Entity entity : scene) app.world.despawn(entity);
            ASSERT_EQ(app.world.size(), 0U);
            if (change % 5 != 0) continue;
            app.frame();
            (*device)->wait();
            std::size_t& half = change <= changes / 2 ? early : late;
            half = std::min(half, bytes_in_use());
        }
    }
    EXPECT_LT(late, early + buffer) << early << " bytes in use, later " << late;
}

INSTANTIATE_TEST_SUITE_P(Backends, SceneChanges, testing::Values(gpu::Backend::vulkan, gpu::Backend::opengl),
                         [](const auto& backend) { return std::string(gpu::name_of(backend.param)); });

}  // namespace
}  // namespace engine::scene

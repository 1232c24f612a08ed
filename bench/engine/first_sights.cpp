// A scene of 32 kinds of surfaces in which things happen for the first time while it plays: a spot lamp goes on, then
// one with shadows, things fade and flash. It is rehearsed first, as a match is while it loads. Prints how long the
// slowest frame took after each of them.
//   MESA_SHADER_CACHE_DIR=$(mktemp -d) build/dev/bench_engine_first_sights [vulkan|gl] [unrehearsed]
#include <algorithm>
#include <chrono>
#include <fmt/core.h>
#include <string_view>

#include "engine/asset/shapes.hpp"
#include "engine/scene/drawing.hpp"
#include "engine/scene/tree.hpp"

using namespace engine;

namespace {

constexpr int looks = 32;

scene::Material look(int number) {
    static const asset::Handle picture(
        asset::Image{.width = 16, .height = 16, .pixels = std::vector<std::uint8_t>(1024, 200)});
    scene::Material material;
    material.base_colour = {0.3f + 0.02f * static_cast<float>(number), 0.5f, 0.4f, 1};
    if (number & 1) material.base_image = picture;
    if (number & 2) material.emission_image = picture;
    if (number & 4) material.normal_image = picture;
    if (number & 8) material.double_sided = true;
    if (number & 16) material.metallic_roughness_image = picture;
    return material;
}

struct Play {
    std::unique_ptr<gpu::Device> device;
    render::Renderer renderer{*device};
    app::App app;
    std::vector<ecs::Entity> things;

    explicit Play(gpu::Backend backend) : device(gpu::open({.backend = backend}).value()) {
        renderer.set_blocking(false);
        scene::add_tree(app);
        scene::add_drawing(app, {.device = device.get(), .renderer = &renderer, .width = 640, .height = 360});
        const asset::Handle box(asset::box({0.4f, 0.4f, 0.4f}));
        for (int i = 0; i < looks; ++i) {
            const Vec3 at{static_cast<float>(i % 8) - 3.5f, 0, static_cast<float>(i / 8) * -1.2f};
            things.push_back(app.world.spawn(Transform{at}, scene::Drawn{box, asset::Handle(look(i))}));
        }
        app.world.spawn(looking_at({3, 9, 3}, {}), scene::Sun{{.lux = 2000, .shadows = render::ShadowRules{}}});
        app.world.spawn(looking_at({0, 4, 6}, {0, 0, -1}), scene::Camera{});
        scene::Foreseen foreseen;
        foreseen.spots = foreseen.spot_shadows = true;
        app.world.insert(foreseen);
    }

    // In milliseconds, with all that the card has to do for it.
    double frame() {
        const auto start = std::chrono::steady_clock::now();
        app.frame();
        device->wait();
        return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    }
};

}  // namespace

int main(int count, char** arguments) {
    const auto asked = [&](std::string_view word) {
        return std::any_of(arguments + 1, arguments + count, [&](std::string_view a) { return a == word; });
    };
    Play play(asked("gl") ? gpu::Backend::opengl : gpu::Backend::vulkan);
    double loading = 0;
    if (!asked("unrehearsed")) {
        play.app.world.insert(scene::Rehearsing{});
        int frames = 0;
        for (; play.app.world.get<scene::Rehearsing>(); ++frames) loading += play.frame();
        fmt::print("rehearsed in {:.0f} ms, {} frames\n", loading, frames);
    }
    for (int i = 0; i < 10; ++i) play.frame();

    ecs::World& world = play.app.world;
    render::Lamp spot{.lumens = 90'000, .range = 20, .spot = true};
    const std::pair<const char*, std::function<void()>> events[] = {
        {"nothing", [] {}},
        {"a spot lamp",
         [&] {
             world.spawn(looking_at({-2, 4, 3}, {}), scene::Lamp{spot});
         }},
        {"its shadow",
         [&] {
             spot.shadow_size = 512;
             world.spawn(looking_at({2, 4, 3}, {}), scene::Lamp{spot});
         }},
        {"a thing fades", [&] { world.edit<scene::Drawn>(play.things[5])->colour.w = 0.5f; }},
        {"all things fade",
         [&] {
             for (const ecs::Entity thing : play.things) world.edit<scene::Drawn>(thing)->colour.w = 0.7f;
         }},
        {"all things flash",
         [&] {
             for (const ecs::Entity thing : play.things) world.edit<scene::Drawn>(thing)->colour = {4, 2, 1, 1};
         }},
    };
    for (const auto& [name, happen] : events) {
        double slowest = 0, sum = 0;
        happen();
        for (int i = 0; i < 10; ++i) {
            const double time = play.frame();
            slowest = std::max(slowest, time);
            sum += time;
        }
        fmt::print("{:<18} slowest frame {:6.1f} ms, mean {:5.1f} ms\n", name, slowest, sum / 10);
    }
}

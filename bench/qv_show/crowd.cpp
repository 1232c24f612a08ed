// 24 fighters at work in a hall of 600 lamps, among things that glow, things of glass and things with holes.
// CROWD_PNG=PATH also writes the picture, in 1280 x 720.
#include <benchmark/benchmark.h>
#include <cstdlib>
#include <string>

#include "engine/asset/library.hpp"
#include "engine/asset/png.hpp"
#include "engine/asset/shapes.hpp"
#include "engine/scene/animation.hpp"
#include "engine/scene/drawing.hpp"
#include "engine/scene/tree.hpp"
#include "qv_base/files.hpp"
#include "qv_base/hash.hpp"

namespace {

using namespace engine;
using asset::Handle;
using scene::Drawn;
using scene::Material;

constexpr const char* races[] = {"humans", "reptilians", "robots", "geodes",   "mycelians", "selenites",
                                 "plants", "quantums",   "cybers", "isotopes", "cult",      "minotaurs"};

Vec3 hue(float h) {
    auto channel = [&](float shift) { return 0.5f + 0.5f * std::cos(2 * pi * (h + shift)); };
    return {channel(0), channel(0.33f), channel(0.67f)};
}

float draw(std::uint64_t& seed) {
    return static_cast<float>(qv_base::mix64(seed += qv_base::splitmix_step) >> 40) / 16777216.0f;
}

Material paint(Vec3 colour, float roughness, float metallic = 0) {
    Material out;
    out.base_colour = with_w(colour, 1);
    out.roughness = roughness;
    out.metallic = metallic;
    return out;
}

// A lattice: a picture whose alpha is 0 in the holes.
Material lattice() {
    constexpr std::uint32_t side = 128;
    asset::Image image{.width = side, .height = side, .sampling = {.repeat = true}};
    for (std::uint32_t y = 0; y < side; ++y)
        for (std::uint32_t x = 0; x < side; ++x) {
            bool bar = (x + y) % 32 < 7 || (x + side - y) % 32 < 7;
            for (int c = 0; c < 3; ++c) image.pixels.push_back(190);
            image.pixels.push_back(bar ? 255 : 0);
        }
    Material out = paint({0.55f, 0.5f, 0.4f}, 0.5f, 0.6f);
    out.base_image = Handle(std::move(image));
    out.alpha_mode = render::AlphaMode::mask;
    out.double_sided = true;
    out.cull = gpu::Cull::none;
    return out;
}

struct Hall {
    std::unique_ptr<gpu::Device> device;
    render::Renderer renderer;
    app::App app;

    explicit Hall(gpu::Backend backend) : device(gpu::open({.backend = backend}).value()), renderer(*device) {
        asset::add_library(app, "assets");
        scene::add_tree(app);
        scene::add_models(app);
        scene::add_animation(app);
        scene::add_drawing(app, {.device = device.get(), .renderer = &renderer});
        build_hall();
        build_lamps();
        build_things();
        build_fighters();
        while (app.world.get<asset::Library>()->loading() > 0) step();
        for (int i = 0; i < 3; ++i) step();
    }

    void step() {
        app.world.need<app::Clock>().next_delta = std::chrono::milliseconds(16);
        app.frame();
    }

    void build_hall() {
        app.world.spawn(Transform{{0, -0.5f, 0}},
                        Drawn{Handle(asset::box({60, 0.5f, 40})), Handle(paint({0.11f, 0.115f, 0.13f}, 0.3f))});
        app.world.spawn(Transform{{0, 5, -22}},
                        Drawn{Handle(asset::box({60, 5, 0.5f})), Handle(paint({0.1f, 0.105f, 0.13f}, 0.7f))});
        app.world.insert(scene::Surroundings{
            render::Ambient::outdoors({0.7f, 0.8f, 1}, {0.6f, 0.6f, 0.7f}, {0.3f, 0.3f, 0.3f}, 90)});
        scene::Sun sun{{.colour = {0.9f, 0.95f, 1},
                        .lux = 2600,
                        .shadows = render::ShadowRules{.size = 2048, .first_reach = 14, .reach = 40}}};
        app.world.spawn(looking_at({6, 16, 12}, {0, 0, 0}), sun);
        scene::Camera camera;
        camera.lens.vertical_angle = radians(44);
        camera.lens.bloom = render::Bloom{};
        camera.lens.fog = render::Fog{.colour = {0.02f, 0.025f, 0.04f}, .start = 16, .reach = 120};
        app.world.spawn(looking_at({-0.4f, 3.4f, 10.8f}, {0.3f, 0.75f, -0.5f}), camera);
    }

    void build_lamps() {
        std::uint64_t seed = 1;
        for (int i = 0; i < 600; ++i) {
            Vec3 at{static_cast<float>(i % 30) * 2 - 29, 0.4f + 2.5f * draw(seed),
                    static_cast<float>(i / 30) * 1.9f - 21};
            app.world.spawn(
                Transform{at},
                scene::Lamp{
                    {.colour = hue(at.x * 0.04f + at.z * 0.06f), .lumens = 9000, .range = 3.5f, .radius = 0.05f}});
        }
    }

    void build_things() {
        Material glass = paint({0.5f, 0.75f, 0.9f}, 0.06f);
        glass.base_colour.w = 0.12f;
        glass.alpha_mode = render::AlphaMode::blend;
        Handle ball(asset::sphere(0.55f, 4)), pane(asset::box({0.9f, 1.3f, 0.03f})),
            tube(asset::cylinder(0.05f, 1.6f, 24)), ring(asset::torus(0.5f, 0.05f, 96, 16));
        Handle glassy(glass), latticed(lattice());
        for (int i = 0; i < 5; ++i) {
            float x = static_cast<float>(i) * 4.4f - 8.8f;
            Material glow = paint({}, 0.5f);
            glow.emission = hue(static_cast<float>(i) * 0.2f) * 5;
            app.world.spawn(Transform{{x, 1.6f, -7.5f}}, Drawn{tube, Handle(glow)});
            app.world.spawn(Transform{{x + 1.1f, 2.6f, -7}, about_axis({1, 0, 0.3f}, 1.2f)}, Drawn{ring, Handle(glow)});
            app.world.spawn(Transform{{x + 2.2f, 0.55f, 4.4f}}, Drawn{ball, glassy});
            app.world.spawn(Transform{{x + 2.2f, 1.3f, -6.2f}, about_axis({0, 1, 0}, 0.4f)},
                            Drawn{pane, i % 2 == 0 ? latticed : glassy});
        }
    }

    void build_fighters() {
        auto& library = app.world.need<asset::Library>();
        std::uint64_t seed = 5;
        for (int i = 0; i < 24; ++i) {
            auto model = library.load<scene::Model>("models/fighters/" + std::string(races[i % 12]) + ".glb");
            float row = static_cast<float>(i / 8), column = static_cast<float>(i % 8);
            Transform place{{column * 1.9f - 6.65f + 0.5f * row, 0, 2.6f - row * 2.6f},
                            about_axis({0, 1, 0}, draw(seed) - 0.5f)};
            auto root = app.world.spawn(place, scene::ModelRoot{model});
            fighters.push_back({root, static_cast<std::uint32_t>(i * 7 % 29), 2 * draw(seed)});
        }
        app.add(app::Phase::update, "play_clips", [this](const ecs::View& view) { play_clips(view); });
    }

    // Each shows a clip of its own, and the nearer level of detail.
    void play_clips(const ecs::View& view) const {
        view.each<scene::Name, ecs::Added<scene::Name>>([&](ecs::Entity entity, const scene::Name& name) {
            if (name.text.ends_with("_lod1")) view.put(entity, scene::Visibility::hidden);
        });
        for (const Fighter& fighter : fighters) {
            auto below = view.world().children(fighter.root);
            if (below.empty()) continue;
            auto animator = view.write<scene::Animator>(below.front());
            if (animator && (*animator)->playing.empty())
                animator->edit().playing = {{.clip = fighter.clip, .time = fighter.time}};
        }
    }

    struct Fighter {
        ecs::Entity root;
        std::uint32_t clip;
        float time;
    };
    std::vector<Fighter> fighters;

    void save(const std::string& path) {
        std::vector<std::uint8_t> rgb;
        auto pixels = device->read(app.world.get<scene::Canvas>()->screen);
        for (std::size_t i = 0; i < pixels.size(); ++i)
            if (i % 4 != 3) rgb.push_back(std::to_integer<std::uint8_t>(pixels[i]));
        auto png = asset::write_png(1280, 720, rgb).value();
        if (auto fault = qv_base::replace_file(path, {reinterpret_cast<const char*>(png.data()), png.size()}))
            std::fprintf(stderr, "%s: %s\n", path.c_str(), fault.message().c_str());
    }
};

void crowd(benchmark::State& state, gpu::Backend backend) {
    Hall hall(backend);
    if (const char* path = std::getenv("CROWD_PNG")) hall.save(path);
    hall.device->wait();
    for (auto _ : state) {
        hall.step();
        hall.device->wait();
    }
    state.counters["draws"] = hall.renderer.counts().draws;
    state.counters["lamps"] = hall.renderer.counts().lamps;
}
BENCHMARK_CAPTURE(crowd, vulkan, engine::gpu::Backend::vulkan)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(crowd, gl, engine::gpu::Backend::opengl)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace

BENCHMARK_MAIN();

// What 10,000 visible things cost the processor before the card gets them.
#include <benchmark/benchmark.h>

#include "engine/asset/shapes.hpp"
#include "engine/render/renderer.hpp"

namespace {

using namespace engine;

void record_frame(benchmark::State& state) {
    const auto device = gpu::open({.backend = gpu::Backend::vulkan}).value();
    render::Renderer renderer(*device);
    const auto cube = renderer.make_mesh(asset::box({0.05f, 0.05f, 0.05f}));
    const auto ball = renderer.make_mesh(asset::sphere(0.05f, 0));
    std::vector<render::MaterialRef> materials;
    for (int i = 0; i < 50; ++i)
        materials.push_back(renderer.make_material({.roughness = 0.02f * static_cast<float>(i)}));
    render::Frame frame;
    for (int i = 0; i < 10'000; ++i) {
        const Vec3 place{static_cast<float>(i % 100) * 0.2f - 10, static_cast<float>(i / 100) * 0.2f - 10, -20};
        frame.things.push_back({.mesh = (i % 3 ? cube : ball).get(),
                                .material = materials[static_cast<std::size_t>(i) % materials.size()].get(),
                                .place = Transform{place}.affine()});
    }
    frame.cameras.push_back({.vertical_angle = 1.2f, .smoothing = render::Smoothing::none});
    const gpu::Texture screen = renderer.make_screen(64, 64);
    for (auto _ : state) {
        renderer.draw(frame, screen);
        state.PauseTiming();
        device->wait();
        state.ResumeTiming();
    }
    state.counters["seen"] = renderer.counts().seen;
    state.counters["draws"] = renderer.counts().draws;
}
BENCHMARK(record_frame)->Iterations(40)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();

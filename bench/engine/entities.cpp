// What the CPU does in a whole frame of 10,000 visible entities: transforms, visibility, snapshot, recorded draws.
#include <benchmark/benchmark.h>
#include <ctime>

#include "engine/asset/shapes.hpp"
#include "engine/memory.hpp"
#include "engine/scene/drawing.hpp"
#include "engine/scene/tree.hpp"

namespace {

using namespace engine;

struct Field {
    std::unique_ptr<gpu::Device> device = gpu::open({.backend = gpu::Backend::vulkan}).value();
    render::Renderer renderer{*device};
    app::App app;
    std::vector<ecs::Entity> boxes;

    Field() {
        scene::add_tree(app);
        scene::add_drawing(app, {.device = device.get(), .renderer = &renderer, .width = 64, .height = 36});
        asset::Handle mesh(asset::box({0.2f, 0.2f, 0.2f}));
        std::vector<asset::Handle<scene::Material>> materials;
        for (float red : {0.2f, 0.5f, 0.8f})
            materials.emplace_back(scene::Material{{.base_colour = {red, 0.5f, 0.5f, 1}}});
        for (int i = 0; i < 10'000; ++i) {
            Vec3 at{static_cast<float>(i % 100) - 50, 0, static_cast<float>(i / 100) - 50};
            boxes.push_back(app.world.spawn(
                Transform{at}, scene::Drawn{.mesh = mesh, .material = materials[static_cast<std::size_t>(i) % 3]}));
        }
        app.world.spawn(looking_at({0, 80, 90}, {0, 0, 0}), scene::Camera{});
    }

    void move(std::size_t count) {
        for (std::size_t i = 0; i < count; ++i) app.world.edit<Transform>(boxes[i])->translation.y += 0.001f;
    }
};

double thread_seconds() {
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

// The argument says how many of them move each frame. Only the time of this thread counts.
void draw_entities(benchmark::State& state) {
    Field field;
    for (int i = 0; i < 3; ++i) field.app.frame();
    for (auto _ : state) {
        field.move(static_cast<std::size_t>(state.range(0)));
        double before = thread_seconds();
        field.app.frame();
        state.SetIterationTime(thread_seconds() - before);
    }
    state.counters["seen"] = field.renderer.counts().seen;
    state.counters["draws"] = field.renderer.counts().draws;
}
BENCHMARK(draw_entities)->Arg(0)->Arg(1'000)->Arg(10'000)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace

int main(int count, char** arguments) {
    engine::keep_memory();
    benchmark::Initialize(&count, arguments);
    benchmark::RunSpecifiedBenchmarks();
}

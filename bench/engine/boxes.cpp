// 200 boxes on a floor, 24 lamps with a reach of 8 m, a shadowed sun, smooth edges, at 1280 x 720; then the same with
// shaded corners and bloom.
// BOXES_PNG=PATH also writes the picture.
#include <benchmark/benchmark.h>
#include <cstdlib>
#include <png.h>
#include <sys/resource.h>

#include "engine/memory.hpp"
#include "engine/render/renderer.hpp"

namespace {

using namespace engine;

asset::Mesh box(Vec3 half) {
    asset::Mesh mesh;
    for (std::size_t axis = 0; axis < 3; ++axis) {
        for (const float side : {-1.0f, 1.0f}) {
            Vec3 n, u, v;
            n[axis] = side;
            u[(axis + 1) % 3] = 1;
            v[(axis + 2) % 3] = side;
            const auto first = static_cast<std::uint32_t>(mesh.positions.size());
            for (const Vec2 corner : {Vec2{-1, -1}, Vec2{1, -1}, Vec2{1, 1}, Vec2{-1, 1}}) {
                const Vec3 p = n + u * corner.x + v * corner.y;
                mesh.positions.push_back({p.x * half.x, p.y * half.y, p.z * half.z});
                mesh.normals.push_back(n);
            }
            for (const std::uint32_t i : {0u, 1u, 2u, 0u, 2u, 3u}) mesh.indices.push_back(first + i);
        }
    }
    return mesh;
}

struct Scene {
    std::unique_ptr<gpu::Device> device;
    render::Renderer renderer;
    render::MeshRef cube = renderer.make_mesh(box({0.5f, 0.5f, 0.5f}));
    std::vector<render::MaterialRef> materials;
    gpu::Texture screen = renderer.make_screen(1280, 720);
    render::Frame frame;

    explicit Scene(gpu::Backend backend) : device(gpu::open({.backend = backend}).value()), renderer(*device) {
        const auto paint = [&](Vec4 colour, float roughness) {
            materials.push_back(renderer.make_material({.base_colour = colour, .roughness = roughness}));
            return materials.back().get();
        };
        const auto* floor = paint({0.45f, 0.45f, 0.43f, 1}, 0.9f);
        const render::Material* paints[] = {paint({0.75f, 0.72f, 0.66f, 1}, 0.6f), paint({0.62f, 0.2f, 0.14f, 1}, 0.5f),
                                            paint({0.16f, 0.34f, 0.5f, 1}, 0.35f)};
        frame.things.push_back(
            {.mesh = cube.get(), .material = floor, .place = Transform{{0, -0.5f, 0}, {}, {60, 1, 60}}.affine()});
        std::uint32_t seed = 7;
        const auto random = [&] {
            seed = seed * 1664525 + 1013904223;
            return static_cast<float>(seed >> 8) / 16777216.0f;
        };
        for (int i = 0; i < 200; ++i) {
            const float size = 0.6f + random() * 1.2f, x = random() * 40 - 20, z = random() * 40 - 20;
            const float height = size * (0.7f + random());
            frame.things.push_back(
                {.mesh = cube.get(),
                 .material = paints[i % 3],
                 .place = Transform{{x, height / 2, z}, about_axis({0, 1, 0}, random() * 3), {size, height, size}}
                              .affine()});
        }
        for (int i = 0; i < 24; ++i) {
            const Vec3 colour{0.5f + random(), 0.5f + random() * 0.6f, 0.4f + random()};
            frame.lamps.push_back({.position = {random() * 40 - 20, 1.5f + random() * 1.5f, random() * 40 - 20},
                                   .colour = colour,
                                   .lumens = 60000,
                                   .range = 8,
                                   .radius = 0.1f});
        }
        frame.sun = render::Sun{
            .towards = {0.5f, 0.8f, 0.35f}, .colour = {1, 0.94f, 0.84f}, .lux = 4000, .shadows = render::ShadowRules{}};
        frame.ambient = render::Ambient::outdoors({0.6f, 0.75f, 1}, {0.8f, 0.8f, 0.8f}, {0.3f, 0.28f, 0.25f}, 350);
        frame.cameras.push_back({.place = looking_at({0, 7, 20}, {0, 0, 2}).affine(),
                                 .background = Vec3{0.35f, 0.45f, 0.6f},
                                 .smoothing = render::Smoothing::fxaa});
    }

    void save(const char* path) {
        const auto pixels = device->read(screen);
        png_image image{.version = PNG_IMAGE_VERSION, .width = 1280, .height = 720, .format = PNG_FORMAT_RGBA};
        png_image_write_to_file(&image, path, 0, pixels.data(), 0, nullptr);
    }
};

double cpu_seconds() {
    rusage used;
    getrusage(RUSAGE_SELF, &used);
    return static_cast<double>(used.ru_utime.tv_sec + used.ru_stime.tv_sec) +
           static_cast<double>(used.ru_utime.tv_usec + used.ru_stime.tv_usec) * 1e-6;
}

// Real time per frame; `all_cores_ms` is the CPU time of all threads, in milliseconds per frame.
void draw_boxes(benchmark::State& state, gpu::Backend backend, bool shade_and_glow) {
    Scene scene(backend);
    if (shade_and_glow) {
        scene.frame.cameras.front().ambient_occlusion.emplace();
        scene.frame.cameras.front().bloom.emplace();
    }
    for (int i = 0; i < 3; ++i) {
        scene.renderer.draw(scene.frame, scene.screen);
        scene.device->submit(scene.screen);
    }
    if (const char* path = std::getenv("BOXES_PNG")) scene.save(path);
    scene.device->wait();
    const double before = cpu_seconds();
    for (auto _ : state) {
        scene.renderer.draw(scene.frame, scene.screen);
        scene.device->submit(scene.screen);
    }
    scene.device->wait();
    state.counters["all_cores_ms"] = (cpu_seconds() - before) * 1000 / static_cast<double>(state.iterations());
}

using gpu::Backend;
BENCHMARK_CAPTURE(draw_boxes, vulkan, Backend::vulkan, false)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(draw_boxes, gl, Backend::opengl, false)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK_CAPTURE(draw_boxes, vulkan_with_corner_shade_and_bloom, Backend::vulkan, true)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
BENCHMARK_CAPTURE(draw_boxes, gl_with_corner_shade_and_bloom, Backend::opengl, true)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

}  // namespace

int main(int count, char** arguments) {
    engine::keep_memory();
    benchmark::Initialize(&count, arguments);
    benchmark::RunSpecifiedBenchmarks();
}

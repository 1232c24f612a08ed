#include "qv_show/stage_floor.hpp"

#include <algorithm>
#include <cmath>
#include <vector>

#include "brenic_api/mesh.hpp"
#include "engine/scene/components.hpp"
#include "qv_show/smooth.hpp"

namespace qv_show {

namespace {

using engine::Transform;
using engine::Vec3;
using engine::Vec4;
using engine::asset::Handle;
using engine::asset::Mesh;
namespace scene = engine::scene;

constexpr float half_width = 2.6f, front = 0.9f, back = 2.8f;  // metres from the fighter
constexpr float tile = 1.2f, seam = 0.035f;
constexpr Vec3 up{0, 1, 0};

// How opaque the stage is to the left and right, and towards the back.
float across(float x) { return 1 - smooth((std::abs(x) / half_width - 0.35f) / 0.63f); }
float behind(float away) { return 1 - 0.92f * smooth((away - 0.3f) / 2.5f); }

struct Strip {
    float from = 0, to = 0;
    bool seam = false;
};
std::vector<Strip> cells(float low, float high) {
    std::vector<Strip> out;
    for (float at = low; at < high;) {
        const float line = std::min((std::floor(at / tile + 1e-4f) + 1) * tile, high);
        if (line - seam > at) out.push_back({at, line - seam});
        out.push_back({std::max(line - seam, at), line, line < high});
        at = line;
    }
    return out;
}

float shade_of(const Strip& x, const Strip& z) {
    if (x.seam || z.seam) return 0.35f;
    const auto number = [](const Strip& strip) {
        return static_cast<std::uint32_t>(static_cast<std::int32_t>(std::floor((strip.from + strip.to) / 2 / tile)));
    };
    return 0.88f + 0.24f * static_cast<float>((number(z) * 19349663u ^ number(x) * 73856093u) % 997) / 996;
}

void add_tile(Mesh& mesh, const Strip& x, const Strip& z) {
    constexpr Vec3 stone{0.026f, 0.028f, 0.033f};
    constexpr int steps = 4;  // so that it fades evenly
    const Vec3 colour = stone * shade_of(x, z);
    const auto corner = [&](int i, int j) {
        const float at = x.from + (x.to - x.from) * static_cast<float>(i) / steps;
        const float away = z.from + (z.to - z.from) * static_cast<float>(j) / steps;
        return std::pair(Vec3{at, 0, -away}, engine::with_w(colour, across(at) * behind(away)));
    };
    for (int i = 0; i < steps; ++i)
        for (int j = 0; j < steps; ++j) {
            const auto first = static_cast<std::uint32_t>(mesh.positions.size());
            for (const auto& [di, dj] : {std::pair(0, 0), {1, 0}, {1, 1}, {0, 1}}) {
                const auto [at, paint] = corner(i + di, j + dj);
                brenic_api::add_vertex(mesh, at, up, paint);
            }
            brenic_api::add_triangle(mesh, first, first + 1, first + 2);
            brenic_api::add_triangle(mesh, first, first + 2, first + 3);
        }
}

// Along the front edge, and from there back on both sides.
void add_lights(Mesh& mesh) {
    constexpr Vec3 light{0.35f, 1.1f, 1.6f};
    constexpr int steps = 32;
    constexpr float side = half_width - 1.3f, thick = 0.06f, thin = 0.035f;
    const auto paint = [&](float share) { return engine::with_w(light * share, 1); };
    for (int i = 0; i < steps; ++i) {
        const auto share = [&](int step) { return static_cast<float>(step) / steps; };
        const float a = (2 * share(i) - 1) * half_width, b = (2 * share(i + 1) - 1) * half_width;
        const float near = front + 0.01f;
        const auto first = static_cast<std::uint32_t>(mesh.positions.size());
        for (const auto& [x, y] : {std::pair(a, 0.0f), {b, 0.0f}, {b, thick}, {a, thick}})
            brenic_api::add_vertex(mesh, {x, y - thick, near}, {0, 0, 1}, paint(across(x)));
        brenic_api::add_triangle(mesh, first, first + 1, first + 2);
        brenic_api::add_triangle(mesh, first, first + 2, first + 3);
        for (const float x : {-side, side}) {
            const float from = (front + back) * share(i) - front, to = (front + back) * share(i + 1) - front;
            const auto corner = static_cast<std::uint32_t>(mesh.positions.size());
            for (const auto& [dx, away] : {std::pair(0.0f, from), {thin, from}, {thin, to}, {0.0f, to}})
                brenic_api::add_vertex(mesh, {x + dx - thin / 2, 0.004f, -away}, up,
                                       paint(0.45f * across(x) * behind(away) * (1 - 0.5f * share(i))));
            brenic_api::add_triangle(mesh, corner, corner + 1, corner + 2);
            brenic_api::add_triangle(mesh, corner, corner + 2, corner + 3);
        }
    }
}

}  // namespace

StageMeshes stage_floor() {
    StageMeshes meshes;
    for (const Strip& x : cells(-half_width, half_width))
        for (const Strip& z : cells(-front, back)) add_tile(meshes.tiles, x, z);
    add_lights(meshes.lights);
    return {brenic_api::finished(std::move(meshes.tiles)), brenic_api::finished(std::move(meshes.lights))};
}

void spawn_stage_floor(const engine::ecs::View& view, engine::ecs::Entity under) {
    StageMeshes meshes = stage_floor();
    scene::Material stone;
    stone.lit = stone.fog = false;
    stone.alpha_mode = engine::render::AlphaMode::blend;
    scene::Material light = stone, shadow = stone;
    light.alpha_mode = engine::render::AlphaMode::add;
    light.cull = engine::gpu::Cull::none;
    shadow.sort_bias = 0.5f;
    const auto draw = [&](Mesh mesh, const scene::Material& material, const Transform& place = {}) {
        view.spawn_child(under, place,
                         scene::Drawn{.mesh = Handle(std::move(mesh)),
                                      .material = Handle(material),
                                      .casts_shadow = false,
                                      .receives_shadow = false});
    };
    draw(std::move(meshes.tiles), stone);
    draw(std::move(meshes.lights), light);
    draw(brenic_api::shadow_disc(), shadow, {.translation = {0, 0.006f, 0}, .scale = {0.7f, 1, 0.55f}});
}

}  // namespace qv_show

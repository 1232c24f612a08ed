#include "qv_show/sky/stars.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <utility>

#include "brenic_api/mesh.hpp"
#include "engine/scene/components.hpp"
#include "qv_show/census_kind.hpp"
#include "qv_show/sky/objects.hpp"

namespace qv_show::sky {

namespace {

namespace scene = engine::scene;
using engine::Transform;
using engine::Vec3;

struct StarsView {};

// Stars are split into meshes, so that those outside the picture aren't drawn. Each covers a quarter of a sky face.
constexpr std::size_t parts = 24;
constexpr float away = 2000;  // metres to the eye, within its reach

std::size_t part_of(Vec3 way) {
    const Vec3 size{std::abs(way.x), std::abs(way.y), std::abs(way.z)};
    const std::size_t axis = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
    const auto ahead = [&](std::size_t of) { return static_cast<std::size_t>(way[of] > 0); };
    return 8 * axis + 4 * ahead(axis) + 2 * ahead((axis + 1) % 3) + ahead((axis + 2) % 3);
}

// Most crowd around the band of the home galaxy.
Vec3 star_direction(RandomStream& random, Vec3 pole) {
    while (true) {
        const Vec3 towards = random.direction();
        const float off = dot(towards, pole);
        if (random.share() < 0.3f + 0.7f * std::exp(-off * off / 0.0578f)) return towards;
    }
}

Star random_star(RandomStream& random, Vec3 pole) {
    struct Class {
        float below;
        Vec3 colour;
    };
    constexpr Class classes[] = {{0.1f, {0.62f, 0.74f, 1}},
                                 {0.4f, {0.86f, 0.9f, 1}},
                                 {0.75f, {1, 0.94f, 0.82f}},
                                 {0.93f, {1, 0.8f, 0.58f}},
                                 {1.01f, {1, 0.64f, 0.46f}}};
    const Vec3 towards = star_direction(random, pole);
    const float kind = random.share(), bright = std::pow(random.share(), 10.0f);
    const Vec3 colour = std::ranges::find_if(classes, [&](const Class& c) { return kind < c.below; })->colour;
    return {towards, colour * (0.98f * bright + 0.02f)};
}

}  // namespace

std::vector<Star> stars_of(const Pattern& pattern) {
    constexpr int count = 9000;
    RandomStream random(pattern.star_seed, 0);
    std::vector<Star> stars;
    for (int i = 0; i < count; ++i) stars.push_back(random_star(random, pattern.pole));
    const auto brightness = [](const Star& star) { return std::max({star.colour.x, star.colour.y, star.colour.z}); };
    std::ranges::sort(stars, std::greater{}, brightness);
    const BlackHoleLight hole(pattern.hole);
    for (Star& star : stars)
        if (const auto seen = hole.towards(star.towards, 0)) star.colour *= seen->clear;
    return stars;
}

void spawn_stars(const engine::ecs::View& view, std::span<const Star> stars) {
    view.each<engine::ecs::With<StarsView>>([&](engine::ecs::Entity old) { view.despawn(old); });
    std::array<engine::asset::Mesh, parts> meshes;
    for (const Star& star : stars) {
        engine::asset::Mesh& mesh = meshes[part_of(star.towards)];
        // The corners of a triangle around a unit circle, all in one place; the shader moves them apart.
        for (const engine::Vec2 corner : {engine::Vec2{0, 2}, {-1.7321f, -1}, {1.7321f, -1}}) {
            mesh.indices.push_back(static_cast<std::uint32_t>(mesh.positions.size()));
            brenic_api::add_vertex(mesh, star.towards * away, star.towards, engine::with_w(star.colour, 1));
            mesh.uv0.push_back(corner);
        }
    }
    scene::Material light;
    light.base_colour = {1.1f, 1.1f, 1.1f, 1};
    light.alpha_mode = engine::render::AlphaMode::add;
    light.lit = light.fog = false;
    light.in_sky = true;
    light.cull = engine::gpu::Cull::none;
    light.stages = {.vertex = "star", .fragment = "star"};
    const scene::Handle material(std::move(light));
    for (engine::asset::Mesh& mesh : meshes)
        if (!mesh.positions.empty())
            view.spawn(StarsView{}, CensusKind::sky, Transform{},
                       scene::Drawn{.mesh = scene::Handle(brenic_api::finished(std::move(mesh))),
                                    .material = material,
                                    .casts_shadow = false,
                                    .receives_shadow = false});
}

void turn_stars(const engine::ecs::View& view, Vec3 eye, engine::Quat rotation) {
    view.each<engine::ecs::With<StarsView>, engine::ecs::Write<Transform>>([&](engine::ecs::Write<Transform> place) {
        place.set({eye, rotation});
    });
}

}  // namespace qv_show::sky

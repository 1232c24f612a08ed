#include "qv_show/sky/stars.hpp"

#include <array>
#include <cmath>
#include <utility>

#include "brenic_api/mesh.hpp"
#include "engine/scene/components.hpp"
#include "qv_show/census_kind.hpp"

namespace qv_show::sky {

namespace {

namespace scene = engine::scene;
using engine::Transform;
using engine::Vec3;

struct StarsView {};

// What is not in the picture is not drawn: a part is a quarter of a side of the sky.
constexpr std::size_t parts = 24;
constexpr float away = 2000;  // metres to the eye, within its reach

std::size_t part_of(Vec3 way) {
    const Vec3 size{std::abs(way.x), std::abs(way.y), std::abs(way.z)};
    const std::size_t axis = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
    const auto ahead = [&](std::size_t of) { return static_cast<std::size_t>(way[of] > 0); };
    return 8 * axis + 4 * ahead(axis) + 2 * ahead((axis + 1) % 3) + ahead((axis + 2) % 3);
}

}  // namespace

void spawn_stars(const engine::ecs::View& view, const std::vector<Star>& stars) {
    view.each<engine::ecs::With<StarsView>>([&](engine::ecs::Entity old) { view.despawn(old); });
    std::array<engine::asset::Mesh, parts> meshes;
    for (const Star& star : stars) {
        engine::asset::Mesh& mesh = meshes[part_of(star.towards)];
        const auto first = static_cast<std::uint32_t>(mesh.positions.size());
        // Each has its four corners in one place; the shader draws them apart.
        for (const engine::Vec2 corner : {engine::Vec2{-1, -1}, {1, -1}, {1, 1}, {-1, 1}}) {
            brenic_api::add_vertex(mesh, star.towards * away, star.towards, engine::with_w(star.colour, 1));
            mesh.uv0.push_back(corner);
        }
        for (const std::uint32_t corner : {0, 1, 2, 0, 2, 3}) mesh.indices.push_back(first + corner);
    }
    scene::Material light;
    light.base_colour = {1.6f, 1.6f, 1.6f, 1};
    light.alpha_mode = engine::render::AlphaMode::add;
    light.lit = light.fog = false;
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
    view.each<engine::ecs::With<StarsView>, engine::ecs::Write<Transform>>(
        [&](engine::ecs::Write<Transform> place) { place.set({eye, rotation}); });
}

}  // namespace qv_show::sky

#include "qv_show/sky/stars.hpp"

#include <utility>

#include "engine/scene/components.hpp"
#include "qv_show/census_kind.hpp"

namespace qv_show::sky {

namespace {

namespace scene = engine::scene;
using engine::Transform;

struct StarsView {};

}  // namespace

void spawn_stars(const engine::ecs::View& view, const std::vector<Star>& stars) {
    view.each<engine::ecs::With<StarsView>>([&](engine::ecs::Entity old) { view.despawn(old); });
    // Each has its four corners in one place; the shader draws them apart.
    constexpr engine::Vec2 corners[] = {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}};
    engine::asset::Mesh mesh;
    for (const Star& star : stars) {
        const auto first = static_cast<std::uint32_t>(mesh.positions.size());
        for (const engine::Vec2 corner : corners) {
            mesh.positions.push_back(star.towards);
            mesh.normals.push_back(star.towards);
            mesh.colours.push_back(engine::with_w(star.colour, 1));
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
    view.spawn(StarsView{}, CensusKind::sky, Transform{},
               scene::Drawn{.mesh = scene::Handle(std::move(mesh)),
                            .material = scene::Handle(std::move(light)),
                            .casts_shadow = false,
                            .receives_shadow = false,
                            .never_culled = true});
}

void turn_stars(const engine::ecs::View& view, engine::Quat rotation) {
    view.each<engine::ecs::With<StarsView>, engine::ecs::Write<Transform>>(
        [&](engine::ecs::Write<Transform> place) { place.set({.rotation = rotation}); });
}

}  // namespace qv_show::sky

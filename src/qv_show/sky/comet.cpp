#include "qv_show/sky/comet.hpp"

#include <chrono>
#include <cmath>
#include <utility>

#include "engine/app/clock.hpp"
#include "engine/scene/components.hpp"
#include "qv_show/census_kind.hpp"

namespace qv_show::sky {

namespace {

namespace scene = engine::scene;
using engine::Transform;
using engine::ecs::Write;

constexpr float distance = 1500;

// The head leads; it is on the left side of the texture.
Transform place_of(const Comet& comet, float seconds) {
    const Vec3 towards = engine::rotate(engine::about_axis(comet.axis, Comet::speed * seconds), comet.towards);
    const Vec3 course = cross(comet.axis, towards);
    const Vec3 tail = engine::rotate(engine::about_axis(towards, comet.lean), -course);
    const float half = distance * std::tan(comet.radius);
    // Turned to the eye: x along the tail, z towards the eye.
    const engine::Affine axes{.x = tail, .y = cross(-towards, tail), .z = -towards, .translation = towards * distance};
    return {axes.translation, engine::rotation_of(axes), {half, half, half}};
}

engine::asset::Mesh square() {
    engine::asset::Mesh mesh;
    mesh.positions = {{-1, -1, 0}, {1, -1, 0}, {1, 1, 0}, {-1, 1, 0}};
    mesh.normals.assign(4, {0, 0, 1});
    mesh.uv0 = {{0, 1}, {1, 1}, {1, 0}, {0, 0}};
    mesh.indices = {0, 1, 2, 0, 2, 3};
    return mesh;
}

}  // namespace

Vec3 comet_middle(const Comet& comet, float seconds) {
    return engine::normalized(place_of(comet, seconds).translation);
}

void spawn_comet(const engine::ecs::View& view, const Comet& comet, engine::asset::Image picture) {
    scene::Material light;
    light.base_image = scene::Handle(std::move(picture));
    light.base_colour = {1.6f, 1.6f, 1.6f, 1};
    light.alpha_mode = engine::render::AlphaMode::add;
    light.lit = light.fog = false;
    light.cull = engine::gpu::Cull::none;
    view.spawn(CometView{comet}, CensusKind::sky, place_of(comet, 0),
               scene::Drawn{.mesh = scene::Handle(square()),
                            .material = scene::Handle(light),
                            .casts_shadow = false,
                            .receives_shadow = false});
}

void place_comets(const engine::ecs::View& view, float seconds) {
    view.each<CometView, Write<Transform>>(
        [&](const CometView& one, Write<Transform> place) { place.edit() = place_of(one.comet, seconds); });
}

void clear_comets(const engine::ecs::View& view) {
    view.each<engine::ecs::With<CometView>>([&](engine::ecs::Entity comet) { view.despawn(comet); });
}

void move_comets(const engine::ecs::View& view) {
    place_comets(view, std::chrono::duration<float>(view.get<engine::app::Clock>()->elapsed).count());
}

}  // namespace qv_show::sky

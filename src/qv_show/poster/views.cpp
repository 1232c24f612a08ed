#include "qv_show/poster/views.hpp"

#include <algorithm>
#include <cmath>

#include "engine/asset/library.hpp"
#include "engine/asset/shapes.hpp"
#include "engine/scene/model.hpp"
#include "qv_base/table.hpp"
#include "qv_show/effects/glows/paints.hpp"
#include "qv_show/effects/glows/shapes.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/fighter.hpp"

namespace qv_show::poster {

namespace {

using engine::Transform;
using engine::asset::Handle;
using engine::ecs::Entity;
using engine::ecs::View;
namespace scene = engine::scene;

// Metres ahead of the fighter, above his feet, and to his right.
struct Preset {
    float target_ahead, target_up, ahead, up, side;
    float degrees;
};
constexpr qv_base::Table<Stand, Preset> presets{{
    {0.45f, 0.95f, 3.1f, 1.35f, 0.8f, 45},
    {0, 0, 6.8f, 4.3f, -0.5f, 50},
    {1.3f, 0.18f, 3.2f, 1.3f, 0.3f, 40},
    {0, 0.85f, 4.3f, 1.2f, 0.7f, 40},
}};

struct LaidOut {};

// Upright at the fighter's feet, +z ahead of him.
Transform at_feet(const Body& fighter) {
    const auto frame = qv_sim::geom::frame_basis(fighter.up, fighter.facing);
    return {fighter.feet, engine::rotation_of({-frame.side, fighter.up, frame.forward, {}})};
}

void heap_ammunition(const View& view, Entity stand) {
    constexpr float size = 1.1f, spread = size / 1.7f, height = 0.2f * size;
    struct Box {
        float x, z, degrees;
        int layer;
    };
    constexpr Box boxes[] = {{-0.56f, 1.25f, 4, 0},  {0, 1.2f, -3, 0},       {0.56f, 1.27f, 6, 0},
                             {-0.3f, 1.65f, -8, 0},  {0.32f, 1.62f, 5, 0},   {-0.86f, 1.62f, 38, 0},
                             {0.88f, 1.7f, -27, 0},  {-0.28f, 1.24f, 12, 1}, {0.3f, 1.22f, -7, 1},
                             {0.02f, 1.25f, -18, 2}, {0.1f, 2.06f, 64, 0}};
    const auto model = view.write<engine::asset::Library>()->unmarked().load<scene::Model>("models/items/ammo.glb");
    for (const Box& box : boxes)
        view.spawn_child(
            stand,
            Transform{{box.x * spread, height * (static_cast<float>(box.layer) + 0.5f), 0.25f + box.z * spread},
                      engine::about_axis({0, 1, 0}, engine::radians(box.degrees)),
                      {size, size, size}},
            scene::ModelRoot{model});
}

// A glow in the colour of the ultimate, which fighters with the ability Ascetic charge faster.
void add_calm_glow(const View& view, Entity stand) {
    constexpr Vec3 violet{0.6f, 0.17f, 1};
    const auto shine = [&](engine::asset::Mesh mesh, const Transform& place, scene::Material light) {
        view.spawn_child(
            stand, place,
            scene::Drawn{.mesh = Handle(std::move(mesh)), .material = Handle(std::move(light)), .casts_shadow = false});
    };
    const Handle soft(effects::soft_glow());
    shine(effects::square(), {{0, 1.05f, -0.6f}, {}, {1.9f, 1.9f, 1}}, effects::light_of(violet * 1.3f, soft));
    shine(effects::square(), {{0, 0.03f, 0}, engine::about_axis({1, 0, 0}, -engine::pi / 2), {1.7f, 1.7f, 1}},
          effects::light_of(violet * 1.6f, soft));
    for (const float height : {0.05f, 0.75f, 1.45f})
        shine(engine::asset::torus(0.95f - 0.22f * height, 0.012f, 96, 8), {{0, height, 0}},
              effects::light_of(violet * 3));
    view.spawn_child(stand, Transform{{0, 1.2f, 1.1f}},
                     scene::Lamp{{.colour = violet, .lumens = 60'000, .range = 5, .radius = 0.3f}});
}

}  // namespace

Eye eye_on_cube(float aspect, float cube_radius) {
    const float angle = engine::radians(30);
    const Vec3 from = engine::normalized(Vec3{0.75f, 0.62f, 1});
    constexpr float margin = 1.15f;
    const float away = margin * cube_radius / (std::sin(angle / 2) * std::min(aspect, 1.0f));
    return {.place = engine::looking_at(from * away, {}), .angle = angle, .mode = CameraMode::orbit, .outside = 1};
}

Eye eye_on_fighter(const Body& fighter, Stand stand) {
    const Preset& preset = presets[stand];
    const Vec3 up = fighter.up;
    const Vec3 ahead = engine::normalized(fighter.facing - up * dot(fighter.facing, up));
    const Vec3 eye = fighter.feet + ahead * preset.ahead + up * preset.up + cross(ahead, up) * preset.side;
    const Vec3 target = fighter.feet + ahead * preset.target_ahead + up * preset.target_up;
    return {.place = engine::looking_at(eye, target, up), .angle = engine::radians(preset.degrees)};
}

void add_picture_props(const View& view, const Scene& scene, Stand stand) {
    if (view.get<LaidOut>(scene.root) != nullptr) return;
    view.put(scene.root, LaidOut{});
    const Entity place = view.spawn_child(scene.root, at_feet(scene.frame.fighters[scene.player]));
    if (stand == Stand::over_ammo) heap_ammunition(view, place);
    if (stand == Stand::at_rest) add_calm_glow(view, place);
}

}  // namespace qv_show::poster

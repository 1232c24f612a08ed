#include "qv_show/fighters/shadow_discs.hpp"

#include <algorithm>
#include <vector>

#include "brenic_api/mesh.hpp"
#include "engine/scene/components.hpp"
#include "qv_show/census_kind.hpp"
#include "qv_show/fighters/doubles.hpp"
#include "qv_show/fighters/figures.hpp"
#include "qv_show/smooth.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::fighters {

namespace {

using engine::Transform;
using engine::asset::Handle;
using engine::ecs::Entity;
using engine::ecs::View;
using engine::scene::Drawn;
using engine::scene::Visibility;

struct Discs {
    Handle<engine::asset::Mesh> mesh;
    Handle<engine::scene::Material> material;
    std::vector<Entity> all;
};

Discs make_discs() {
    engine::scene::Material black;
    black.lit = false;
    black.alpha_mode = engine::render::AlphaMode::blend;
    return {Handle(brenic_api::shadow_disc()), Handle(std::move(black)), {}};
}

// Metres between the feet and what is below them.
float height_of(const Scene& scene, const Fighter& fighter) {
    constexpr float knee = 0.3f, reach = 12;
    const auto& motion = fighter.motion;
    if (motion.grounded) return 0;
    const auto below = cast_ray({*scene.sim.arena, scene.sim.cube}, qv_sim::arena::For::Shot,
                                motion.position + motion.up * knee, motion.up * -1, reach);
    return below ? std::max(below->distance - knee, 0.0f) : reach;
}

// How far a dead fighter has fallen: he ends up lying ahead of where he stood, on a wider disc.
float share_fallen(const Scene& scene, const Fighter& fighter) {
    constexpr float falls = 45;  // ticks
    if (fighter.is_alive() || !fighter.died_at) return 0;
    const float since = scene.frame.now() - static_cast<float>(*fighter.died_at);
    return smooth(since / falls);
}

}  // namespace

void show_discs(const View& view, const Scene& scene) {
    auto found = view.write<Discs>(scene.root);
    if (!found) return view.put(scene.root, make_discs());
    Discs& discs = found->unmarked();
    constexpr float highest = 6, lift = 0.07f;
    // Without detailed shadows, only the disc shows that a fighter stands on the ground.
    const bool alone = scene.quality.shadows != Quality::Shadows::high;
    const float strength = alone ? 0.85f : 0.55f, width = alone ? 0.7f : 0.55f;
    std::size_t used = 0;
    const auto lay = [&](const Fighter& fighter, const Body& body, float shown, float fallen) {
        const float height = shown > 0 ? height_of(scene, fighter) : highest + 1;
        if (height > highest) return;
        if (used == discs.all.size())
            discs.all.push_back(
                view.spawn_child(scene.root, Transform{}, Visibility::hidden, CensusKind::mark,
                                 Drawn{.mesh = discs.mesh, .material = discs.material, .casts_shadow = false}));
        const Entity disc = discs.all[used++];
        const float size = (0.35f * height + 1) * width * (1 + 0.9f * fallen);
        const float alpha = shown * strength / (0.15f * height * height + 0.6f * height + 1);
        const Vec3 side = engine::normalized(cross(body.up, body.facing));
        if (auto place = view.write<Transform>(disc))
            place->set({body.feet + body.up * (lift - height) + body.facing * (0.4f * fallen),
                        engine::rotation_of({side, body.up, cross(side, body.up), {}}),
                        {size, 1, size}});
        if (auto drawn = view.write<Drawn>(disc); drawn && (*drawn)->colour.w != alpha)
            drawn->edit().colour = {1, 1, 1, alpha};
        if (auto visibility = view.write<Visibility>(disc)) visibility->set(Visibility::inherited);
    };
    for (const Fighter& fighter : scene.sim.fighters) {
        const Body& body = scene.frame.fighters[fighter.number];
        const float shown = fighter.number < scene.opacity.size() ? scene.opacity[fighter.number] : 0;
        if (body.known || fighter.died_at)
            lay(fighter, body, shown * opacity_after_death(scene, fighter), share_fallen(scene, fighter));
    }
    for (const BodyDouble& one : drawn_doubles(view, scene)) lay(one.as, one.body, one.opacity, 0);
    for (std::size_t i = used; i < discs.all.size(); ++i)
        if (auto visibility = view.write<Visibility>(discs.all[i])) visibility->set(Visibility::hidden);
}

}  // namespace qv_show::fighters

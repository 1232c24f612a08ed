#include "qv_show/fighters/discs.hpp"

#include <algorithm>
#include <vector>

#include "brenic_api/mesh.hpp"
#include "engine/scene/components.hpp"
#include "qv_show/census_kind.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::fighters {

namespace {

using engine::Transform;
using engine::asset::Handle;
using engine::ecs::Entity;
using engine::ecs::View;
using engine::ecs::Write;
using engine::scene::Drawn;
using engine::scene::Visibility;

struct Disc {
    std::uint16_t fighter = 0;
};
struct Discs {};  // they are there

void lay(const View& view, const Scene& scene) {
    engine::scene::Material black;
    black.lit = false;
    black.alpha_mode = engine::render::AlphaMode::blend;
    const Handle mesh(brenic_api::shadow_disc());
    const Handle material(std::move(black));
    for (std::size_t i = 0; i < scene.sim.fighters.size(); ++i)
        view.spawn_child(scene.root, Transform{}, Visibility::hidden, CensusKind::mark,
                         Disc{static_cast<std::uint16_t>(i)},
                         Drawn{.mesh = mesh, .material = material, .casts_shadow = false});
    view.put(scene.root, Discs{});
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

}  // namespace

void show_discs(const View& view, const Scene& scene) {
    if (!view.get<Discs>(scene.root)) return lay(view, scene);
    constexpr float highest = 6, lift = 0.07f;
    // Without fine shadows, it alone tells that a fighter stands on the ground.
    const bool alone = scene.quality.shadows != Quality::Shadows::high;
    const float strength = alone ? 0.85f : 0.55f, width = alone ? 0.7f : 0.55f;
    view.each<Disc, Write<Transform>, Write<Visibility>, Write<Drawn>>(
        [&](const Disc& disc, Write<Transform> place, Write<Visibility> visibility, Write<Drawn> drawn) {
            const Body& body = scene.frame.fighters[disc.fighter];
            const Fighter& fighter = scene.sim.fighters[disc.fighter];
            const float shown = disc.fighter < scene.opacity.size() ? scene.opacity[disc.fighter] : 0;
            const float height =
                body.known && fighter.is_alive() && shown > 0 ? height_of(scene, fighter) : highest + 1;
            const bool hidden = height > highest;
            visibility.set(hidden ? Visibility::hidden : Visibility::inherited);
            if (hidden) return;
            const float size = (0.35f * height + 1) * width;
            const float alpha = shown * strength / (0.15f * height * height + 0.6f * height + 1);
            const Vec3 side = engine::normalized(cross(body.up, body.facing));
            place.set({body.feet + body.up * (lift - height),
                       engine::rotation_of({side, body.up, cross(side, body.up), {}}),
                       {size, 1, size}});
            if (drawn->colour.w != alpha) drawn.edit().colour = {1, 1, 1, alpha};
        });
}

}  // namespace qv_show::fighters

#include "qv_show/effects/cube/veils.hpp"

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

#include "engine/scene/components.hpp"
#include "qv_show/census_kind.hpp"
#include "qv_show/effects/cube/cube_light.hpp"
#include "qv_show/effects/glows/paints.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::effects {

namespace {

using engine::Transform;
using engine::Vec4;
using engine::asset::Handle;
using engine::ecs::Entity;
using engine::ecs::View;
using engine::scene::Drawn;
using engine::scene::Material;

constexpr float over_walls = 4;  // metres: shows from afar which layer will turn
constexpr Vec3 cell_colour{0.22f, 0.62f, 0.95f}, wave_colour{0.3f, 0.85f, 1.3f}, rim_colour{1.4f, 3.2f, 4.4f};

struct Veils {
    Handle<Mesh> veil, rims;
    Handle<Material> cells, waves, rim;
    std::optional<Twist> twist;  // the last one that was announced, until its light is gone
    std::optional<qv_cube::Move> shown;
    std::vector<Entity> entities;
};

Veils make_veils(const View& view, const Scene& scene) {
    const float reach = scene.sim.config->arena.wall_height + over_walls;
    Veils veils;
    veils.veil = Handle(veil(scene.frame.shape, reach));
    veils.rims = Handle(veil_rims(scene.frame.shape, reach));
    veils.cells = Handle(fading_near_eye(light_of(cell_colour, make_texture(view, honeycomb)), barrier_near_light));
    veils.waves = Handle(fading_near_eye(light_of(wave_colour, make_texture(view, waves)), barrier_near_light));
    veils.rim = Handle(fading_near_eye(light_of(rim_colour), barrier_near_light));
    return veils;
}

// A turn that is called off disappears from the calendar before its time.
void look_ahead(const Scene& scene, std::optional<Twist>& twist, float time) {
    if (const Twist* coming = scene.sim.calendar->warned_at(scene.sim.tick)) {
        twist = *coming;
    } else if (twist && (scene.sim.tick < twist->commit || time >= static_cast<float>(twist->commit) + veil_fade)) {
        twist.reset();
    }
}

void rebuild_veils(const View& view, const Scene& scene, Veils& veils) {
    const auto move = veils.twist ? std::optional(veils.twist->move) : std::nullopt;
    if (move == veils.shown) return;
    veils.shown = move;
    for (const Entity entity : veils.entities) view.despawn(entity);
    veils.entities.clear();
    if (!move) return;
    const auto& shape = scene.frame.shape;
    for (const int border : {move->layer + 0, move->layer + 1}) {
        if (border == 0 || border == shape.size) continue;
        Transform place{.rotation = along(move->axis)};
        place.translation[move->axis] = cut(shape, border);
        const auto add = [&](const Handle<Mesh>& mesh, const Handle<Material>& material) {
            veils.entities.push_back(view.spawn_child(
                scene.root, place, CensusKind::veil,
                Drawn{.mesh = mesh, .material = material, .casts_shadow = false, .receives_shadow = false}));
        };
        add(veils.veil, veils.cells);
        add(veils.veil, veils.waves);
        add(veils.rims, veils.rim);
    }
}

}  // namespace

VeilLight veil_light(const Twist& twist, float time) {
    const auto warn = static_cast<float>(twist.warn), seal = static_cast<float>(twist.seal),
               commit = static_cast<float>(twist.commit);
    if (time < seal) {
        // Speeds up from one pulse a second to `quickest`. Pulses are counted back from the start of the turn, whose
        // flash is the last one.
        // More than three flashes a second can harm people.
        constexpr float quickest = 8 / 3.0f;
        const float left = (seal - time) / 60, whole = std::max((seal - warn) / 60, left);
        const float pulses = left * (quickest - (quickest - 1) * left / (2 * whole));
        const float wave = 0.5f + 0.5f * std::cos(2 * engine::pi * pulses);
        const float risen = std::clamp((time - warn) / veil_rise, 0.0f, 1.0f);
        return {risen * (0.05f + 0.1f * wave * wave) + std::exp((time - seal) / 3),
                risen * (0.18f + 0.82f * wave * wave)};
    }
    if (time < commit) {
        const float since = time - seal;
        return {std::exp(-since / 6) + 0.15f + 0.85f * std::min(since / 16, 1.0f), 1};
    }
    const float left = std::max(1 - (time - commit) / veil_fade, 0.0f);
    return {left * left, left};
}

void show_veils(const View& view, const Scene& scene) {
    auto found = view.write<Veils>(scene.root);
    if (!found) return view.put(scene.root, make_veils(view, scene));
    Veils& veils = found->unmarked();
    const float time = scene.frame.now();
    look_ahead(scene, veils.twist, time);
    rebuild_veils(view, scene, veils);
    if (!veils.twist) return;
    const VeilLight light = veil_light(*veils.twist, time);
    const auto moved = [&](float pace) { return std::fmod(pace * time / 60, 1.0f); };
    Material& cells = veils.cells.edit();
    cells.base_colour = engine::with_w(cell_colour * light.veil, 1);
    cells.uv_transform = honeycomb_uv(moved(0.06f));
    Material& waves = veils.waves.edit();
    waves.base_colour = engine::with_w(wave_colour * light.veil, 1);
    waves.uv_transform = {{{0, 0, 0, 0}, {0, -1 / 6.0f, moved(0.35f), 0}}};
    veils.rim.edit().base_colour = engine::with_w(rim_colour * light.rim, 1);
}

}  // namespace qv_show::effects

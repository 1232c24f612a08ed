#include "qv_show/fighters/figure.hpp"

#include <algorithm>
#include <cmath>

#include "brenic_api/skeleton.hpp"
#include "engine/asset/shapes.hpp"
#include "engine/scene/model.hpp"
#include "qv_show/fighters/roster.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::fighters {

namespace {

using engine::Transform;
using engine::Vec4;
using engine::ecs::Entity;
using engine::ecs::View;
namespace scene = engine::scene;

constexpr float heats = 0.8f, cools = 0.3f;  // seconds until a body glows, and glows no more

// The body of every capsule of a battle.
struct Capsule {
    engine::asset::Handle<engine::asset::Mesh> mesh;
    engine::asset::Handle<scene::Material> grey;
};

Capsule make_capsule(const Scene& scene) {
    const auto& config = scene.sim.config->fighter;
    scene::Material material;
    material.base_colour = {0.6f, 0.6f, 0.62f, 1};
    const float straight = config.capsule_height / 2 - config.capsule_radius;
    return {engine::asset::Handle(engine::asset::capsule(config.capsule_radius, straight, 24, 8)),
            engine::asset::Handle(material)};
}

// All copies of a model share its materials.
void light_outline(engine::asset::Handle<scene::Material> material) {
    if (material.get() != nullptr && material.get()->stages.fragment.empty())
        material.edit().stages.fragment = "figure";
}

engine::asset::Mesh in_grey(engine::asset::Mesh mesh) {
    for (Vec4& colour : mesh.colours) {
        const float light = 0.12f + 0.5f * (0.3f * colour.x + 0.6f * colour.y + 0.1f * colour.z);
        colour = {light, light, 1.04f * light, colour.w};
    }
    return mesh;
}

// The far body takes over from the near one; looks that were not chosen are left out.
void dress(const View& view, const Scene& scene, const scene::ModelNodes& nodes, Figure& figure) {
    const auto race = scene.sim.fighters[figure.fighter].race;
    const std::vector<std::string> hidden = qv_match::looks().hidden_nodes(scene.looks[figure.fighter], race);
    for (Entity node : nodes.all) {
        const std::string& name = view.get<scene::Name>(node)->text;
        if (name == "socket_hand_r") figure.hand = node;
        if (name == "spine") figure.spine = node;
        if (name == "chest") figure.chest = node;
        const auto level = brenic_api::split_lod_suffix(name);
        if (!level) continue;
        const std::string_view base = std::string_view(name).substr(0, name.rfind("_lod"));
        if (std::ranges::find(hidden, base) != hidden.end()) view.put(node, scene::Visibility::hidden);
        for (Entity part : view.world().children(node))
            if (auto drawn = view.write<scene::Drawn>(part)) {
                drawn->edit().range = *level == 0
                                          ? engine::render::VisibleRange{.out_start = far_away, .out_end = far_away}
                                          : engine::render::VisibleRange{.in_start = far_away, .in_end = far_away};
                light_outline((*drawn)->material);
                if (figure.stone) drawn->edit().mesh = engine::asset::Handle(in_grey(*(*drawn)->mesh.get()));
                figure.parts.push_back(part);
            }
    }
    if (auto animator = view.write<scene::Animator>(nodes.all.front()))
        animator->edit().groups = halves_of((*animator)->model.get()->data);
    figure.dressed = true;
}

void paint(const View& view, Figure& figure, float opacity, float shine) {
    paint(view, figure.held, {1, 1, 1, opacity});
    const Vec4 colour{1 + 1.6f * shine + 2.2f * figure.glow, 1 + 0.5f * shine + 0.5f * figure.glow,
                      1 + 0.4f * shine - 0.5f * figure.glow, opacity};
    if (colour == figure.colour) return;
    figure.colour = colour;
    for (Entity part : figure.parts)
        if (auto drawn = view.write<scene::Drawn>(part)) drawn->edit().colour = colour;
}

}  // namespace

engine::Quat standing(Vec3 up, Vec3 facing) {
    const auto frame = qv_sim::geom::frame_basis(up, facing);
    return engine::rotation_of({-frame.side, up, frame.forward, {}});
}

Entity add_capsule(const View& view, const Scene& scene, Entity figure) {
    if (view.get<Capsule>(scene.root) == nullptr) view.put(scene.root, make_capsule(scene));
    const Capsule* known = view.get<Capsule>(scene.root);
    const Capsule capsule = known != nullptr ? *known : make_capsule(scene);
    const float middle = scene.sim.config->fighter.capsule_height / 2;
    return view.spawn_child(figure, Transform{{0, middle, 0}}, scene::Drawn{capsule.mesh, capsule.grey});
}

bool play(const View& view, const Scene& scene, Entity entity, Figure& figure, const Role& role) {
    if (auto place = view.write<Transform>(entity))
        place->set({role.body.feet, standing(role.body.up, role.body.facing)});
    const float up = std::clamp(dot(role.body.facing, role.body.up), -1.0f, 1.0f);
    figure.bend = role.fighter.is_standing() ? -std::asin(up) : 0;
    const float way = role.heat - figure.glow;
    figure.glow += scene.eased ? std::clamp(way, -scene.seconds / cools, scene.seconds / heats) : way;
    paint(view, figure, role.opacity, role.shine);
    const auto* nodes = view.get<scene::ModelNodes>(entity);
    const auto* model = view.get<scene::ModelRoot>(entity);
    if (!figure.dressed && model != nullptr && needs_stand_in(model->model)) {
        figure.dressed = figure.stand_in = true;
        figure.parts = {add_capsule(view, scene, entity)};
        if (nodes != nullptr) view.put(nodes->all.front(), scene::Visibility::hidden);
    }
    if (nodes == nullptr || figure.stand_in) return false;
    if (!figure.dressed) dress(view, scene, *nodes, figure);
    hold(view, scene, role.fighter, figure.hand, figure.held);
    if (auto animator = view.write<scene::Animator>(nodes->all.front());
        animator && (!role.still || (*animator)->playing.empty())) {
        scene::Animator& moved = animator->edit();
        animate(figure.gait, scene, role.fighter, moved.model.get()->data, moved.playing);
    }
    return true;
}

}  // namespace qv_show::fighters

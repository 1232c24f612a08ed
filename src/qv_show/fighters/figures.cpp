#include "qv_show/fighters/figures.hpp"

#include <algorithm>
#include <array>
#include <cmath>

#include "brenic_api/skeleton.hpp"
#include "engine/asset/library.hpp"
#include "engine/asset/shapes.hpp"
#include "qv_show/census_kind.hpp"
#include "qv_show/fighters/arms.hpp"
#include "qv_show/fighters/clips.hpp"
#include "qv_show/fighters/held.hpp"
#include "qv_show/fighters/roster.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/game/hiding.hpp"
#include "qv_sim/geom/trig.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::fighters {

namespace {

using engine::Transform;
using engine::Vec4;
using engine::ecs::Entity;
using engine::ecs::View;
using engine::ecs::Write;
namespace scene = engine::scene;

constexpr float far_away = 20;               // metres, from where on the simpler body does
constexpr Tick lies = 300, fades_away = 30;  // ticks that the dead are seen
constexpr float flash_ticks = 9;             // after a hit

struct Figure {
    FighterId fighter = no_fighter;
    Gait gait;
    bool dressed = false, stand_in = false;
    Entity hand, spine, chest;
    Held held;
    std::vector<Entity> parts;     // that are drawn
    std::vector<Entity> outlines;  // while an ability shows it through walls
    Vec4 colour{1, 1, 1, 1};
};
struct Figures {
    engine::asset::Handle<scene::Material> outline;
};

Figures make_figures() {
    scene::Material light;
    light.base_colour = {1.2f, 0.1f, 0.05f, 0.5f};
    light.alpha_mode = engine::render::AlphaMode::blend;
    light.lit = light.fog = false;
    light.through_walls = true;
    return {engine::asset::Handle(light)};
}

HandPoints points_for(std::size_t fighters) {
    HandPoints points;
    points.all.resize(fighters);
    points.chests.resize(fighters);
    return points;
}

// The body as the match knows it.
struct Capsule {
    engine::asset::Handle<engine::asset::Mesh> mesh;
    engine::asset::Handle<scene::Material> grey;
    float half = 0;

    explicit Capsule(const Scene& scene) {
        const auto& config = scene.sim.config->fighter;
        half = config.capsule_height / 2;
        mesh =
            engine::asset::Handle(engine::asset::capsule(config.capsule_radius, half - config.capsule_radius, 24, 8));
        scene::Material material;
        material.base_colour = {0.6f, 0.6f, 0.62f, 1};
        grey = engine::asset::Handle(material);
    }
    Entity stand(const View& view, Entity figure) const {
        return view.spawn_child(figure, Transform{{0, half, 0}}, scene::Drawn{mesh, grey});
    }
};

// For comparing and measuring.
void build_capsules(const View& view, const Scene& scene) {
    const Capsule capsule(scene);
    for (const Fighter& fighter : scene.sim.fighters) {
        const Entity figure = view.spawn_child(scene.root, Transform{}, scene::Visibility::hidden, CensusKind::fighter);
        view.put(figure, Figure{.fighter = fighter.number, .parts = {capsule.stand(view, figure)}});
    }
    view.put(scene.root, make_figures(), points_for(scene.sim.fighters.size()));
}

void build(const View& view, const Scene& scene) {
    if (scene.quality.capsules) return build_capsules(view, scene);
    auto& library = view.write<engine::asset::Library>()->unmarked();
    for (const Fighter& fighter : scene.sim.fighters)
        view.spawn_child(scene.root, Transform{}, Figure{.fighter = fighter.number}, CensusKind::fighter,
                         scene::Visibility::hidden,
                         scene::ModelRoot{library.load<scene::Model>(model_of(fighter.race))});
    view.put(scene.root, make_figures(), points_for(scene.sim.fighters.size()));
}

// The model looks along +z.
engine::Quat standing(Vec3 up, Vec3 facing) {
    const auto frame = qv_sim::geom::frame_basis(up, facing);
    return engine::rotation_of({-frame.side, up, frame.forward, {}});
}

// Over his shoulder, one aims at what lies under the crosshair: at a thing that is very near, far aside. The body goes
// only a part of that way.
Vec3 facing_of(const Scene& scene, FighterId fighter, const Body& body) {
    constexpr float most = engine::radians(20);
    const bool own = fighter == scene.viewed && scene.eye.mode == CameraMode::shoulder && scene.eye.outside <= 0;
    if (!own) return body.facing;
    const Vec3 ahead = engine::rotate(scene.eye.place.rotation, {0, 0, -1});
    const auto flat = [&](Vec3 way) { return engine::normalized(way - body.up * dot(way, body.up)); };
    const Vec3 view = flat(ahead), aim = flat(body.facing);
    const float angle = std::atan2(dot(cross(view, aim), body.up), dot(view, aim));
    const float kept = most * std::tanh(angle / most);
    return engine::rotate(engine::about_axis(body.up, kept - angle), body.facing);
}

// All copies of a model share its materials.
void light_outline(engine::asset::Handle<scene::Material> material) {
    if (material.get() != nullptr && material.get()->stages.fragment.empty())
        material.edit().stages.fragment = "figure";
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
                figure.parts.push_back(part);
            }
    }
    if (auto animator = view.write<scene::Animator>(nodes.all.front()))
        animator->edit().groups = halves_of((*animator)->model.get()->data);
    figure.dressed = true;
}

float share_left(const Scene& scene, const Fighter& fighter) {
    if (fighter.is_alive()) return 1;
    if (!fighter.died_at) return 0;
    const float over = static_cast<float>(scene.frame.tick) - scene.frame.gap - static_cast<float>(*fighter.died_at);
    return std::clamp((static_cast<float>(lies + fades_away) - over) / fades_away, 0.0f, 1.0f);
}

// For a moment a hit makes the whole body shine.
float flash(const Scene& scene, const Fighter& fighter) {
    if (!fighter.hurt_at || !fighter.is_alive()) return 0;
    const float since = static_cast<float>(scene.frame.tick) - scene.frame.gap - static_cast<float>(*fighter.hurt_at);
    return std::clamp(1 - since / flash_ticks, 0.0f, 1.0f);
}

void paint(const View& view, Figure& figure, float opacity, float shine) {
    paint(view, figure.held, {1, 1, 1, opacity});
    const Vec4 colour{1 + 1.6f * shine, 1 + 0.5f * shine, 1 + 0.4f * shine, opacity};
    if (colour == figure.colour) return;
    figure.colour = colour;
    for (Entity part : figure.parts)
        if (auto drawn = view.write<scene::Drawn>(part)) drawn->edit().colour = colour;
}

// The same body once more, in light that no wall stops.
void outline(const View& view, const Scene& scene, Figure& figure, bool revealed) {
    if (revealed == !figure.outlines.empty()) return;
    for (Entity twin : figure.outlines) view.despawn(twin);
    figure.outlines.clear();
    if (!revealed) return;
    for (Entity part : figure.parts) {
        const auto* drawn = view.get<scene::Drawn>(part);
        const Entity twin = view.spawn_child(part, Transform{},
                                             scene::Drawn{.mesh = drawn->mesh,
                                                          .material = view.get<Figures>(scene.root)->outline,
                                                          .range = drawn->range,
                                                          .casts_shadow = false,
                                                          .receives_shadow = false});
        if (const auto* skin = view.get<scene::Skinned>(part)) view.put(twin, *skin);
        figure.outlines.push_back(twin);
    }
}

void show(const View& view, const Scene& scene, Entity entity, Figure& figure, Write<Transform>& place,
          Write<scene::Visibility>& visibility, const FighterSet& revealed) {
    const Fighter& fighter = scene.sim.fighters[figure.fighter];
    const Body& body = scene.frame.fighters[figure.fighter];
    const float opacity = scene.opacity[figure.fighter] * share_left(scene, fighter);
    const bool shown = (body.known || fighter.died_at) && opacity > 0 && !seen_from_own_eyes(scene, figure.fighter);
    visibility.set(shown ? scene::Visibility::inherited : scene::Visibility::hidden);
    if (!shown) return;
    place.set({body.feet, standing(body.up, facing_of(scene, figure.fighter, body))});
    paint(view, figure, opacity, flash(scene, fighter));
    outline(view, scene, figure, fighter.is_alive() && revealed.has(figure.fighter));
    const auto* nodes = view.get<scene::ModelNodes>(entity);
    const auto* model = view.get<scene::ModelRoot>(entity);
    if (!figure.dressed && model != nullptr && needs_stand_in(model->model)) {
        figure.dressed = figure.stand_in = true;
        figure.parts = {Capsule(scene).stand(view, entity)};
        if (nodes != nullptr) view.put(nodes->all.front(), scene::Visibility::hidden);
    }
    if (nodes == nullptr || figure.stand_in) return;
    if (!figure.dressed) dress(view, scene, *nodes, figure);
    hold(view, scene, fighter, figure.hand, figure.held);
    if (auto points = view.write<HandPoints>(scene.root)) {
        points->unmarked().all[figure.fighter] = end_of(view, figure.held);
        points->unmarked().chests[figure.fighter] = figure.chest;
    }
    if (auto animator = view.write<scene::Animator>(nodes->all.front())) {
        scene::Animator& moved = animator->edit();
        animate(figure.gait, scene, fighter, moved.model.get()->data, moved.playing);
    }
}

}  // namespace

void show_figures(const View& view, const Scene& scene) {
    if (view.get<Figures>(scene.root) == nullptr) return build(view, scene);
    if (!scene.quality.capsules) report_models(view, scene);
    const FighterSet revealed = qv_sim::game::revealed_to(scene.sim, scene.viewed);
    view.write<HandPoints>(scene.root)->unmarked().all.assign(scene.sim.fighters.size(), {});
    view.each<Write<Figure>, Write<Transform>, Write<scene::Visibility>>(
        [&](Entity entity, Write<Figure> figure, Write<Transform> place, Write<scene::Visibility> visibility) {
            show(view, scene, entity, figure.unmarked(), place, visibility, revealed);
        });
    show_arms(view, scene);
}

void bend_figures(const View& view, const Scene& scene) {
    view.each<Figure>([&](const Figure& figure) {
        const Fighter& fighter = scene.sim.fighters[figure.fighter];
        if (!figure.spine || !fighter.is_standing()) return;
        const Body& body = scene.frame.fighters[figure.fighter];
        const float angle = -std::asin(std::clamp(dot(body.facing, body.up), -1.0f, 1.0f));
        const engine::Quat half = engine::about_axis({1, 0, 0}, angle / 2);
        for (Entity joint : {figure.spine, figure.chest})
            if (auto place = view.write<Transform>(joint)) place->edit().rotation = half * (*place)->rotation;
    });
}

}  // namespace qv_show::fighters

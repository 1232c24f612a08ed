#include "qv_show/fighters/hero.hpp"

#include <algorithm>

#include "brenic_api/skeleton.hpp"
#include "engine/asset/library.hpp"
#include "engine/scene/animation.hpp"
#include "qv_show/fighters/body/clips.hpp"
#include "qv_show/fighters/body/held.hpp"
#include "qv_show/fighters/body/roster.hpp"
#include "qv_show/stage_floor.hpp"

namespace qv_show::fighters {

namespace {

using engine::Transform;
using engine::ecs::Entity;
using engine::ecs::View;
namespace scene = engine::scene;

// A component of the root of the battle behind the page.
struct Stage {
    Entity root, model;
    std::optional<Hero> hero;
    bool dressed = false;
};

struct Light {
    Vec3 at, colour;
    float lumens = 0;
};
// One from the front, and two rim lights from behind.
constexpr Light lights[] = {{{1.6f, 2.6f, 2.8f}, {1, 0.94f, 0.86f}, 70'000},
                            {{-1.9f, 2.1f, -1.3f}, {0.35f, 0.62f, 1}, 80'000},
                            {{1.9f, 1.5f, -1.5f}, {1, 0.55f, 0.25f}, 60'000}};

void dress(const View& view, const scene::ModelNodes& nodes, const Hero& hero) {
    const std::vector<std::string> hidden = qv_match::looks().hidden_nodes(hero.look, hero.race);
    for (const Entity node : nodes.all) {
        const std::string& name = view.get<scene::Name>(node)->text;
        const auto level = brenic_api::split_lod_suffix(name);
        if (!level) continue;
        const bool shown = *level == 0 && std::ranges::find(hidden, name) == hidden.end();
        view.put(node, shown ? scene::Visibility::inherited : scene::Visibility::hidden);
    }
}

void pose(const View& view, const scene::ModelNodes& nodes, qv_sim::config::Weapon weapon) {
    auto animator = view.write<scene::Animator>(nodes.all.front());
    if (!animator) return;
    scene::Animator& moved = animator->edit();
    const engine::asset::Model& model = moved.model.get()->data;
    moved.groups = body_halves(model);
    for (const auto& [clip, half] : {std::pair{Clip::idle, BodyHalf::legs}, {aim_clip(weapon), BodyHalf::trunk}}) {
        const auto found = std::ranges::find(model.clips, name_of(clip), &engine::asset::Clip::name);
        if (found != model.clips.end())
            moved.playing.push_back({.clip = static_cast<std::uint32_t>(found - model.clips.begin()),
                                     .groups = static_cast<std::uint32_t>(half)});
    }
}

void arm(const View& view, const scene::ModelNodes& nodes, qv_sim::config::Weapon weapon) {
    auto& library = view.write<engine::asset::Library>()->unmarked();
    for (const Entity node : nodes.all)
        if (view.get<scene::Name>(node)->text == "socket_hand_r")
            view.spawn_child(node, Transform{}, scene::ModelRoot{library.load<scene::Model>(item_model_path(weapon))});
}

}  // namespace

void show_hero(const View& view, const Scene& scene, const std::optional<Hero>& hero) {
    auto found = view.write<Stage>(scene.root);
    if (!found) {
        if (!hero) return;
        const Entity root = view.spawn_child(scene.root, hero->stage);
        for (const Light& light : lights)
            view.spawn_child(root, Transform{light.at},
                             scene::Lamp{{.colour = light.colour, .lumens = light.lumens, .range = 7, .radius = 0.2f}});
        view.put(scene.root, Stage{.root = root});
        return;
    }
    Stage& stage = found->unmarked();
    if (stage.hero != hero) {
        if (stage.model) view.despawn(stage.model);
        stage = {.root = stage.root, .hero = hero};
        if (!hero) return;
        auto& library = view.write<engine::asset::Library>()->unmarked();
        stage.model = view.spawn_child(stage.root, Transform{}, scene::Visibility::hidden,
                                       scene::ModelRoot{library.load<scene::Model>(fighter_model_path(hero->race))});
        spawn_stage_floor(view, stage.model);
        return;
    }
    if (!hero) return;
    if (auto place = view.write<Transform>(stage.root)) place->set(hero->stage);
    const auto* nodes = view.get<scene::ModelNodes>(stage.model);
    if (nodes == nullptr || std::exchange(stage.dressed, true)) return;
    dress(view, *nodes, *hero);
    pose(view, *nodes, hero->weapon);
    arm(view, *nodes, hero->weapon);
    view.put(stage.model, scene::Visibility::inherited);
}

}  // namespace qv_show::fighters

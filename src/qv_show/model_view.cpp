#include "qv_show/model_view.hpp"

#include <algorithm>
#include <cmath>
#include <expected>
#include <fmt/format.h>

#include "brenic/shot.hpp"
#include "brenic_api/skeleton.hpp"
#include "engine/asset/library.hpp"
#include "engine/asset/shapes.hpp"
#include "engine/scene/animation.hpp"
#include "qv_base/log.hpp"

namespace qv_show::model_view {

namespace {

namespace scene = engine::scene;
namespace render = engine::render;
using engine::Transform;
using engine::asset::Handle;
using engine::ecs::Entity;
using engine::ecs::View;

constexpr qv_base::Log log{"qv_show::model_view"};

struct Fighter {
    bool shown = false, ready = false;
    Entity weapon;
};

void build(const View& view, const Rules& rules) {
    view.insert(brenic::shot::SceneNotReady{});
    auto model = view.write<engine::asset::Library>()->unmarked().load<scene::Model>(rules.model);
    view.spawn(Fighter{}, Transform{}, scene::ModelRoot{model});

    scene::Material floor;
    floor.base_colour = {0.2f, 0.21f, 0.23f, 1};
    floor.roughness = 0.5f;
    view.spawn(Transform{}, scene::Drawn{Handle(engine::asset::cylinder(2.2f, 0.02f, 96)), Handle(floor)});
    view.spawn(engine::looking_at({2.5f, 5, 4}, {0, 1, 0}),
               scene::Sun{{.colour = {1, 0.96f, 0.9f},
                           .lux = 3200,
                           .shadows = render::ShadowRules{.size = 2048, .first_reach = 6, .reach = 14}}});
    struct Light {
        engine::Vec3 at, colour;
    };
    for (Light light : {Light{{-2.4f, 2.2f, -1.6f}, {0.35f, 0.6f, 1}}, Light{{2.2f, 1.2f, -2}, {1, 0.55f, 0.3f}}})
        view.spawn(Transform{light.at},
                   scene::Lamp{{.colour = light.colour, .lumens = 60'000, .range = 8, .radius = 0.2f}});
    view.insert(
        scene::Surroundings{render::Ambient::outdoors({0.8f, 0.9f, 1}, {0.7f, 0.7f, 0.7f}, {0.35f, 0.33f, 0.3f}, 300)});

    scene::Camera camera;
    camera.lens.vertical_angle = engine::radians(35);
    camera.lens.background = engine::Vec3{0.035f, 0.04f, 0.05f};
    camera.lens.bloom = bloom_of(view, rules.post);
    camera.lens.smoothing = rules.smoothing;
    view.spawn(engine::looking_at({1.2f, 1.35f, 3.6f}, {0, 0.93f, 0}), camera);
}

// For each node, the bit of the part that it belongs to.
std::vector<std::uint32_t> parts_of(const engine::asset::Model& model) {
    std::vector<std::uint32_t> parts;
    for (const engine::asset::ModelNode& node : model.nodes) {
        bool upper =
            node.name == "spine" || (node.parent && parts[*node.parent] == static_cast<std::uint32_t>(Part::upper));
        parts.push_back(static_cast<std::uint32_t>(upper ? Part::upper : Part::lower));
    }
    return parts;
}

std::expected<std::vector<scene::Playing>, std::string> playing_of(const engine::asset::Model& model,
                                                                   const Rules& rules) {
    std::vector<scene::Playing> playing;
    for (const Play& play : rules.clips) {
        auto clip = std::ranges::find(model.clips, play.clip, &engine::asset::Clip::name);
        if (clip == model.clips.end()) {
            std::vector<std::string> names;
            for (const engine::asset::Clip& one : model.clips) names.push_back(one.name);
            std::ranges::sort(names);
            return std::unexpected(fmt::format("no clip {}; there are: {}", play.clip, fmt::join(names, ", ")));
        }
        scene::Playing one{.clip = static_cast<std::uint32_t>(clip - model.clips.begin()),
                           .weight = play.weight,
                           .groups = static_cast<std::uint32_t>(play.part)};
        if (rules.frozen_at) {
            one.speed = 0;
            one.time = clip->duration > 0 ? std::fmod(*rules.frozen_at, clip->duration) : 0;
        }
        playing.push_back(one);
    }
    return playing;
}

void fail(const View& view, std::string_view why) {
    log.error("model: cannot load {}", why);
    engine::app::ask_to_exit(view, 1);
}

// The picture waits for the weapon too.
void await_weapon(const View& view, Fighter& fighter) {
    if (fighter.ready) return;
    if (fighter.weapon) {
        const auto& asset = view.get<scene::ModelRoot>(fighter.weapon)->model.asset();
        if (asset.state == engine::asset::LoadState::failed) return fail(view, asset.path + ": " + asset.error);
        if (view.get<scene::ModelNodes>(fighter.weapon) == nullptr) return;
    }
    fighter.ready = true;
    view.remove<brenic::shot::SceneNotReady>();
}

void show(const View& view, const Rules& rules) {
    view.each<engine::ecs::Write<Fighter>, scene::ModelRoot>(
        [&](Entity root, engine::ecs::Write<Fighter> fighter, const scene::ModelRoot& grown) {
            if (fighter->shown) return await_weapon(view, fighter.unmarked());
            const auto& asset = grown.model.asset();
            if (asset.state == engine::asset::LoadState::failed) return fail(view, asset.path + ": " + asset.error);
            const scene::ModelNodes* nodes = view.get<scene::ModelNodes>(root);
            if (nodes == nullptr) return;
            fighter.edit().shown = true;
            auto playing = playing_of(asset.value.data, rules);
            if (!playing) return fail(view, fmt::format("{}: {}", rules.model, playing.error()));

            for (Entity node : nodes->all) {
                const std::string& name = view.get<scene::Name>(node)->text;
                if (name == "socket_hand_r" && !rules.weapon.empty())
                    fighter.edit().weapon = view.spawn_child(
                        node, Transform{},
                        scene::ModelRoot{
                            view.write<engine::asset::Library>()->unmarked().load<scene::Model>(rules.weapon)});
                auto level = brenic_api::split_lod_suffix(name);
                if (level && *level != rules.level) view.put(node, scene::Visibility::hidden);
            }
            if (auto animator = view.write<scene::Animator>(nodes->all.front())) {
                animator->edit().playing = std::move(*playing);
                animator->edit().groups = parts_of(asset.value.data);
            }
            log.info("model: loaded {}", rules.model);
            for (const Play& play : rules.clips)
                log.info("model: playing {}{}", play.clip,
                         rules.frozen_at ? fmt::format(", frozen at {} s", *rules.frozen_at) : "");
        });
}

}  // namespace

void add_model_view(engine::app::App& app, const Rules& rules) {
    app.add(engine::app::Phase::startup, "build_model_view", [rules](const View& view) { build(view, rules); });
    app.add(engine::app::Phase::update, "show_model", [rules](const View& view) { show(view, rules); });
}

}  // namespace qv_show::model_view

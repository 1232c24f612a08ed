#include "qv_show/fighters/arms.hpp"

#include <algorithm>
#include <array>
#include <cmath>

#include "brenic_api/skeleton.hpp"
#include "engine/asset/library.hpp"
#include "qv_show/fighters/clips.hpp"
#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_show::fighters {

namespace {

using engine::Transform;
using engine::asset::Mesh;
using engine::ecs::Entity;
using engine::ecs::View;
using qv_sim::config::Weapon;
namespace scene = engine::scene;

// Small and close, the arms look as they would in their size, and never get into a wall.
constexpr float size = 0.35f;
// Where the camera is in the model; a little higher and aside, so that no weapon covers the crosshair.
constexpr Vec3 eyes{0.03f, 1.65f, 0.12f}, pistol_eyes{0.15f, 1.7f, 0.08f};

struct Arms {
    Entity model, hand, item;
    FighterId fighter = no_fighter;
    std::optional<Weapon> held;
    Gait gait;
    bool dressed = false;
};

constexpr std::array<std::string_view, 6> arm_joints{"upper_arm_l", "forearm_l", "hand_l",
                                                     "upper_arm_r", "forearm_r", "hand_r"};

// Everything but the near arms goes.
void dress(const View& view, const scene::ModelNodes& nodes, Arms& arms) {
    for (Entity node : nodes.all) {
        const std::string& name = view.get<scene::Name>(node)->text;
        if (name == "socket_hand_r") arms.hand = node;
        const auto level = brenic_api::split_lod_suffix(name);
        if (!level) continue;
        if (*level != 0) view.put(node, scene::Visibility::hidden);
        for (Entity part : view.world().children(node)) {
            const auto* skinned = view.get<scene::Skinned>(part);
            auto drawn = view.write<scene::Drawn>(part);
            if (skinned == nullptr || !drawn || *level != 0) continue;
            std::vector<bool> kept;
            for (Entity joint : skinned->joints)
                kept.push_back(std::ranges::find(arm_joints, view.get<scene::Name>(joint)->text) != arm_joints.end());
            drawn->edit().mesh = engine::asset::Handle(part_of(*(*drawn)->mesh.get(), kept));
            drawn->edit().casts_shadow = false;
            drawn->edit().never_culled = true;
        }
    }
    if (auto animator = view.write<scene::Animator>(nodes.all.front()))
        animator->edit().groups = halves_of((*animator)->model.get()->data);
    arms.dressed = true;
}

void hold_weapon(const View& view, const Fighter& fighter, Arms& arms) {
    const std::optional<Weapon> held =
        fighter.hand.state == HandState::weapon_up ? std::optional(fighter.in_hand) : std::nullopt;
    if (held == arms.held || !arms.hand) return;
    if (arms.held) view.despawn(arms.item);
    arms.held = held;
    auto& library = view.write<engine::asset::Library>()->unmarked();
    if (held)
        arms.item = view.spawn_child(arms.hand, Transform{},
                                     scene::ModelRoot{library.load<scene::Model>(item_model_of(*held))});
}

// With every step the hands sway a little.
Vec3 sway(const Scene& scene, const Fighter& fighter) {
    const float time = (static_cast<float>(scene.frame.tick) - scene.frame.gap) / 60;
    const float pace = fighter.motion.grounded ? std::min(length(fighter.motion.velocity) / 6, 1.0f) : 0;
    const float angle = 2 * engine::pi * 1.7f * time;
    return Vec3{std::sin(angle) * 0.02f, -std::abs(std::cos(angle)) * 0.016f, 0} * pace;
}

}  // namespace

std::string model_of(qv_sim::config::Race race) {
    constexpr std::string_view names[] = {"humans", "reptilians", "robots", "geodes",   "mycelians", "selenites",
                                          "plants", "quantums",   "cybers", "isotopes", "cult",      "minotaurs"};
    return "models/fighters/" + std::string(names[static_cast<std::size_t>(race)]) + ".glb";
}

std::string item_model_of(Weapon weapon) {
    constexpr std::string_view names[] = {"sword", "pistol", "assault_rifle", "shotgun", "rifle", "railgun"};
    return "models/items/" + std::string(names[static_cast<std::size_t>(weapon)]) + ".glb";
}

bool seen_from_own_eyes(const Scene& scene, FighterId fighter) {
    const float needed = scene.eye.mode == CameraMode::first ? 0 : 0.6f;
    return fighter == scene.viewed && scene.eye.mode <= CameraMode::first && scene.eye.outside <= 0.1f &&
           scene.eye.near > needed;
}

void show_arms(const View& view, const Scene& scene) {
    const Fighter& fighter = scene.sim.fighters[scene.viewed];
    auto found = view.write<Arms>(scene.root);
    const bool shown = seen_from_own_eyes(scene, scene.viewed) && fighter.is_standing();
    if (!found) {
        if (shown) view.put(scene.root, Arms{});
        return;
    }
    Arms& arms = found->unmarked();
    if (shown && arms.fighter != scene.viewed) {
        if (arms.model) view.despawn(arms.model);
        auto& library = view.write<engine::asset::Library>()->unmarked();
        arms = {.fighter = scene.viewed};
        arms.model = view.spawn_child(scene.root, Transform{}, scene::Visibility::hidden,
                                      scene::ModelRoot{library.load<scene::Model>(model_of(fighter.race))});
        return;
    }
    if (!arms.model) return;
    const auto* nodes = view.get<scene::ModelNodes>(arms.model);
    if (auto visibility = view.write<scene::Visibility>(arms.model))
        visibility->set(shown && nodes != nullptr ? scene::Visibility::inherited : scene::Visibility::hidden);
    if (!shown || nodes == nullptr) return;
    if (!arms.dressed) dress(view, *nodes, arms);
    hold_weapon(view, fighter, arms);
    // The model looks along +z, the camera along -z.
    const engine::Quat turned = scene.eye.place.rotation * engine::about_axis({0, 1, 0}, engine::pi);
    const Vec3 head = fighter.in_hand == Weapon::Pistol ? pistol_eyes : eyes;
    const Vec3 at = scene.eye.place.translation - engine::rotate(turned, (head + sway(scene, fighter)) * size);
    view.write<Transform>(arms.model)->set({at, turned, {size, size, size}});
    if (auto animator = view.write<scene::Animator>(nodes->all.front())) {
        scene::Animator& moved = animator->edit();
        animate(arms.gait, scene, fighter, moved.model.get()->data, moved.playing);
        std::erase_if(moved.playing, [](const scene::Playing& one) { return one.groups == 1; });
    }
}

Mesh part_of(const Mesh& mesh, const std::vector<bool>& joints) {
    const auto hangs = [&](std::uint32_t corner) {
        const auto& numbers = mesh.joints[corner];
        const engine::Vec4 w = mesh.weights[corner];
        const std::array weights{w.x, w.y, w.z, w.w};
        float sum = 0;
        for (std::size_t i = 0; i < 4; ++i)
            if (numbers[i] < joints.size() && joints[numbers[i]]) sum += weights[i];
        return sum >= 0.5f;
    };
    Mesh part = mesh;
    part.indices.clear();
    for (std::size_t i = 0; i + 2 < mesh.indices.size(); i += 3) {
        const auto triangle = std::span(mesh.indices).subspan(i, 3);
        if (std::ranges::all_of(triangle, hangs))
            part.indices.insert(part.indices.end(), triangle.begin(), triangle.end());
    }
    return part;
}

}  // namespace qv_show::fighters

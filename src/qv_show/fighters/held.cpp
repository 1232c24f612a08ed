#include "qv_show/fighters/held.hpp"

#include "engine/asset/library.hpp"
#include "engine/scene/model.hpp"
#include "qv_film/run.hpp"
#include "qv_show/fighters/clips.hpp"
#include "qv_sim/sim/fighter.hpp"

namespace qv_show::fighters {

namespace {

using engine::ecs::View;
using qv_sim::config::Weapon;
namespace scene = engine::scene;

std::string model_in_hand(const Scene& scene, const Fighter& fighter) {
    if (!fighter.is_standing() || (scene.film != nullptr && scene.film->bare.has(fighter.number))) return {};
    if (since_throw(scene, fighter)) return {};
    switch (fighter.hand.state) {
        case HandState::ready:
        case HandState::held:
        case HandState::swinging: return "models/items/grenade.glb";
        default: return item_model_of(fighter.in_hand);
    }
}

}  // namespace

std::string item_model_of(Weapon weapon) {
    constexpr std::string_view names[] = {"sword", "pistol", "assault_rifle", "shotgun", "rifle", "railgun"};
    return "models/items/" + std::string(names[static_cast<std::size_t>(weapon)]) + ".glb";
}

void hold(const View& view, const Scene& scene, const Fighter& fighter, engine::ecs::Entity hand, Held& held) {
    std::string model = model_in_hand(scene, fighter);
    if (model == held.model || !hand) return;
    if (!held.model.empty()) view.despawn(held.item);
    held.model = std::move(model);
    if (held.model.empty()) return;
    auto& library = view.write<engine::asset::Library>()->unmarked();
    held.item = view.spawn_child(hand, engine::Transform{}, scene::ModelRoot{library.load<scene::Model>(held.model)});
}

std::optional<HandPoint> end_of(const View& view, const Held& held) {
    const auto* nodes = held.model.empty() ? nullptr : view.get<scene::ModelNodes>(held.item);
    if (nodes == nullptr) return {};
    // The socket stands below the mesh; a grenade has none.
    const scene::Place* place = view.get<scene::Place>(nodes->all.back());
    if (place == nullptr) return {};
    return HandPoint{place->world.translation, engine::normalized(place->world.z)};
}

}  // namespace qv_show::fighters

#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

namespace qv_show::fighters {

std::string item_model_of(qv_sim::config::Weapon weapon);

// What a fighter has in its right hand: a weapon, a grenade or nothing.
struct Held {
    engine::ecs::Entity item;  // below the socket of the hand
    std::string model;         // that it shows; empty: nothing
};
void hold(const engine::ecs::View& view, const Scene& scene, const Fighter& fighter, engine::ecs::Entity hand,
          Held& held);

// Where it ends, as it was in the last picture: the muzzle, the tip of the blade, the grenade itself.
struct HandPoint {
    Vec3 at, ahead;
};
std::optional<HandPoint> end_of(const engine::ecs::View& view, const Held& held);

// Beside the root of a battle: of every fighter that is seen, the joints of their chests, and the right hands of the
// guardians.
struct HandPoints {
    std::vector<std::optional<HandPoint>> all;
    std::vector<engine::ecs::Entity> chests;
    std::vector<std::pair<GuardianId, Vec3>> guardians;
};

}  // namespace qv_show::fighters

#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/fighters/body/clips.hpp"

// Fighters that stand still for a picture, each in a pose of its own and with a weapon in hand.
namespace qv_show::poster {

using fighters::Clip;
using qv_sim::config::Race;
using qv_sim::config::Weapon;

struct Pose {
    Clip legs{}, trunk{};
    float legs_at = 0, trunk_at = 0;  // seconds into the clips
};

// A component.
struct Model {
    Race race{};
    Weapon weapon{};
    Pose pose;
    bool fires = false;
    bool posed = false;
};

// The fighter that represents each race on the covers.
Model model_for(Race race);

void put_on_stage(const engine::ecs::View& view, engine::ecs::Entity stage, const Model& model,
                  const engine::Transform& place);
// Poses every fighter whose model has loaded.
void pose_all(const engine::ecs::View& view);

}  // namespace qv_show::poster

#pragma once

#include <cstdint>
#include <vector>

#include "engine/app/app.hpp"
#include "engine/scene/model.hpp"

namespace engine::scene {

// One clip at work.
struct Playing {
    std::uint32_t clip = 0;
    float time = 0;  // seconds into the clip
    float weight = 1;
    float speed = 1;  // 0: stands still
    bool repeat = true;
    std::uint32_t groups = ~0U;  // of nodes that it moves
};

// Moves the nodes of a model. Clips that move the same node are blended by their weights.
struct Animator {
    Handle<Model> model;
    std::vector<ecs::Entity> nodes;
    std::vector<std::uint32_t> groups;  // bits for each node; empty: every clip moves every node
    std::vector<Playing> playing;
};

// A curve at one time: before its first and after its last key it stands still.
Vec4 value_at(const asset::Curve& curve, float time);

// The place of every node with these clips at work.
void pose(const asset::Model& model, const std::vector<Playing>& playing, const std::vector<std::uint32_t>& groups,
          std::vector<Transform>& out);

void add_animation(app::App& app);

}  // namespace engine::scene

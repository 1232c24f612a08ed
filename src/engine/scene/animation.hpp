#pragma once

#include <cstdint>
#include <vector>

#include "engine/app/app.hpp"
#include "engine/scene/model.hpp"

namespace engine::scene {

// A clip that is being played.
struct Playing {
    std::uint32_t clip = 0;
    float time = 0;  // seconds into the clip
    float weight = 1;
    float speed = 1;  // 0: paused
    bool repeat = true;
    std::uint32_t groups = ~0U;  // of the nodes that it moves, as bits
};

// Moves the nodes of a model. Clips that move the same node are blended by their weights.
struct Animator {
    Handle<Model> model;
    std::vector<ecs::Entity> nodes;
    std::vector<std::uint32_t> groups;  // bits for each node; empty: every clip moves every node
    std::vector<Playing> playing;
};

// The curve's value at that time; constant before its first key and after its last.
Vec4 value_at(const asset::Curve& curve, float time);

// The transform of every node while these clips play.
void pose(const asset::Model& model, const std::vector<Playing>& playing, const std::vector<std::uint32_t>& groups,
          std::vector<Transform>& out);

void add_animation(app::App& app);

}  // namespace engine::scene

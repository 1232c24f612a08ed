#pragma once

#include "engine/app/app.hpp"
#include "engine/scene/components.hpp"

namespace engine::scene {

// Carries transforms, visibility and layers down the tree each frame, touching only what has changed.
void add_tree(app::App& app);

// Where the entity stands after the last frame's transforms; without any place in its line: the origin.
Affine place_of(const ecs::World& world, ecs::Entity entity);

}  // namespace engine::scene

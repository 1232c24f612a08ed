#pragma once

#include "engine/app/app.hpp"
#include "engine/scene/components.hpp"

namespace engine::scene {

// Carries transforms, visibility and layers down the tree each frame, touching only what has changed.
void add_tree(app::App& app);

// The entity's world transform in the last frame, or that of its nearest ancestor that has one; else the identity.
Affine place_of(const ecs::World& world, ecs::Entity entity);

}  // namespace engine::scene

#pragma once

#include <string>

#include "engine/asset/mesh.hpp"
#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

namespace qv_show::fighters {

// The arms of the viewed fighter in first person, with what they hold.
void show_arms(const engine::ecs::View& view, const Scene& scene);

// Runs after the clips have posed them: straight arms come from below, so that they hide little of the picture.
void lift_arms(const engine::ecs::View& view, const Scene& scene);

// Only the triangles whose corners all have at least half of their weight on these joints.
engine::asset::Mesh submesh(const engine::asset::Mesh& mesh, const std::vector<bool>& joints);

}  // namespace qv_show::fighters

#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

// Where the pictures that the game draws of itself are seen from.
namespace qv_show::poster {

// The whole Cube at three quarters, as large in the picture whatever its edge is.
Eye of_cube(float aspect, float cube_radius);

enum class Stand : std::uint8_t { behind_shield, in_aura, over_ammo, at_rest };
// From before the fighter.
Eye of_fighter(const Body& fighter, Stand stand);
// What such a picture shows beside the match: a heap of ammunition before the fighter, or the calm around him.
void lay_out(const engine::ecs::View& view, const Scene& scene, Stand stand);

}  // namespace qv_show::poster

#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

// Cameras for the pictures that the game draws of itself.
namespace qv_show::poster {

// A three-quarter view of the whole Cube, equally large in the picture for every size of Cube.
Eye eye_on_cube(float aspect, float cube_radius);

enum class Stand : std::uint8_t { behind_shield, in_aura, over_ammo, at_rest };
// A view of the fighter from the front.
Eye eye_on_fighter(const Body& fighter, Stand stand);
// Adds what such a picture shows besides the match: a heap of ammunition in front of the fighter, or a calm glow around
// him.
void add_picture_props(const engine::ecs::View& view, const Scene& scene, Stand stand);

}  // namespace qv_show::poster

#pragma once

#include <vector>

#include "engine/ecs/view.hpp"
#include "engine/math.hpp"

// The brightest stars are points, sharp at every size of the picture. They stand before the painted sky, which would
// make drops of them.
namespace qv_show::sky {

struct Star {
    engine::Vec3 towards, colour;  // as bright as the painted sky would show it
};

// They take the place of those that were there.
void spawn_stars(const engine::ecs::View& view, const std::vector<Star>& stars);
void turn_stars(const engine::ecs::View& view, engine::Vec3 eye, engine::Quat rotation);

}  // namespace qv_show::sky

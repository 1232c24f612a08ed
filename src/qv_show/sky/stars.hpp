#pragma once

#include <span>
#include <vector>

#include "engine/ecs/view.hpp"
#include "engine/math.hpp"
#include "qv_show/sky/pattern.hpp"

// Stars are points, sharp and round in every picture. They stand before the painted sky, which would make drops of
// them.
namespace qv_show::sky {

struct Star {
    engine::Vec3 towards, colour;  // as bright as the painted sky would show it
};

// The brightest first.
std::vector<Star> stars_of(const Pattern& pattern);

// They take the place of those that were there.
void spawn_stars(const engine::ecs::View& view, std::span<const Star> stars);
void turn_stars(const engine::ecs::View& view, engine::Vec3 eye, engine::Quat rotation);

}  // namespace qv_show::sky

#pragma once

#include <span>
#include <vector>

#include "engine/ecs/view.hpp"
#include "engine/math.hpp"
#include "qv_show/sky/pattern.hpp"

// Stars are drawn as points in front of the painted sky, sharp and round at every resolution. In its texture they would
// be blots.
namespace qv_show::sky {

struct Star {
    engine::Vec3 towards, colour;  // as bright as the painted sky would show it
};

// The brightest first.
std::vector<Star> stars_of(const Pattern& pattern);

// Replaces the stars that were there.
void spawn_stars(const engine::ecs::View& view, std::span<const Star> stars);
void turn_stars(const engine::ecs::View& view, engine::Vec3 eye, engine::Quat rotation);

}  // namespace qv_show::sky

#pragma once

#include "qv_show/effects/glows/glows.hpp"

namespace qv_show::effects {

// Something broke the surface of water some ticks ago: drops leap up and fall back, and a ring spreads.
struct Splash {
    Vec3 at, up;  // in the picture
    std::uint32_t seed = 0;
    float age = 0;    // ticks
    float force = 1;  // 1 for a step, more for a bullet
};
inline constexpr float splash_ticks = 22;  // how long the ring of a step is visible
void add_splash(const Splash& splash, Glows& glows);

}  // namespace qv_show::effects

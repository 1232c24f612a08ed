#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"
#include "qv_sim/sim/calendar.hpp"

namespace qv_show::effects {

// How bright the veils beside a layer are: they pulse faster and faster before it turns, and flash when it starts.
struct VeilLight {
    float veil = 0, rim = 0;
};
inline constexpr float veil_rise = 20, veil_fade = 30;  // ticks after the warning, and after the turn
VeilLight veil_light(const Twist& twist, float time);

// Shows veils of light on the cuts beside a layer that is about to turn, until shortly after the turn.
void show_veils(const engine::ecs::View& view, const Scene& scene);

}  // namespace qv_show::effects

#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

namespace qv_show::effects {

// What lies about to be picked up, and grenades, wherever they are.
void show_items(const engine::ecs::View& view, const Scene& scene);

// A grenade begins its way before the eyes of who throws it. One sees it leave his hand and join that way.
struct Flight {
    Vec3 at;
    float size = 1;    // what a fighter sees in his own hand is smaller
    float joined = 1;  // from 0 on
};
Flight flight_of(const engine::ecs::View& view, const Scene& scene, const Grenade& grenade);

}  // namespace qv_show::effects

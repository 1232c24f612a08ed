#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

// Growths that come out of the floor and hold fighters: the roots of the Plants and the vines of the Garden.
namespace qv_show::effects {

void show_growths(const engine::ecs::View& view, const Scene& scene);

}  // namespace qv_show::effects

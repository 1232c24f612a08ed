#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/fighters/body/figure.hpp"

// A fighter as the match knows it: a capsule in the colour of its race, with a nose where it looks, a beacon over its
// head, and what it holds. For comparing and measuring, and where no model could be loaded.
namespace qv_show::fighters {

void add_capsule(const engine::ecs::View& view, const Scene& scene, engine::ecs::Entity entity, Figure& figure);

void pose_capsule(const engine::ecs::View& view, const Scene& scene, engine::ecs::Entity entity, const Role& role);

}  // namespace qv_show::fighters

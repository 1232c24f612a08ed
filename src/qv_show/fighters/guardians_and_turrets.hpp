#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

namespace qv_show::fighters {

// Guardians, and fighters that have turned into turrets.
void show_guardians_and_turrets(const engine::ecs::View& view, const Scene& scene);

// How far a fighter has turned into his turret, from 0 to 1: that much of his own body is gone.
float turret_blend(const engine::ecs::View& view, const Scene& scene, FighterId fighter);

}  // namespace qv_show::fighters

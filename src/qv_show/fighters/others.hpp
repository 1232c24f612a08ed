#pragma once

#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

namespace qv_show::fighters {

// Who else stands on the Cube: guardians, and fighters that have become turrets.
void show_others(const engine::ecs::View& view, const Scene& scene);

// Whoever is a turret has no other body, as soon as that of the turret is there.
bool stands_as_turret(const engine::ecs::View& view, const Scene& scene, FighterId fighter);

}  // namespace qv_show::fighters

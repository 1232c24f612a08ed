#pragma once

#include "engine/asset/mesh.hpp"
#include "engine/ecs/view.hpp"

// The floor under a fighter who is presented to the player: dark tiles that end in a line of light in front of him and
// fade out on the other sides.
namespace qv_show {

struct StageMeshes {
    engine::asset::Mesh tiles, lights;
};
// He stands at the origin and looks along +z.
StageMeshes stage_floor();

void spawn_stage_floor(const engine::ecs::View& view, engine::ecs::Entity under);

}  // namespace qv_show

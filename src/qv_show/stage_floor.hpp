#pragma once

#include "engine/asset/mesh.hpp"
#include "engine/ecs/view.hpp"

// What a fighter stands on who is shown to the player: dark tiles that end in a line of light before him and in nothing
// around him.
namespace qv_show {

struct StageMeshes {
    engine::asset::Mesh tiles, lights;
};
// He stands at the origin and looks along +z.
StageMeshes stage_floor();

void lay_stage(const engine::ecs::View& view, engine::ecs::Entity under);

}  // namespace qv_show

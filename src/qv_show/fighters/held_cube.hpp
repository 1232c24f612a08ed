#pragma once

#include "engine/asset/mesh.hpp"
#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

namespace qv_show::fighters {

// The small Cube that a fighter holds up while he turns a layer, which turns in it, too. Rooms have the colours of
// their biomes.
void show_held_cube(const engine::ecs::View& view, const Scene& scene);

// Its mesh, a metre wide: only the layer, or only the rest.
engine::asset::Mesh held_cube(const qv_cube::Cube& cube, const Sim& sim, std::optional<qv_cube::Move> layer,
                              bool in_layer);

}  // namespace qv_show::fighters

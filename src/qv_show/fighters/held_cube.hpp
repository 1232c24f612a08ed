#pragma once

#include "engine/asset/mesh.hpp"
#include "engine/ecs/view.hpp"
#include "qv_show/scene.hpp"

namespace qv_show::fighters {

// The small Cube that whoever turns a layer holds up: the rooms in the colours of their biomes, the layer as far as it
// has turned.
void show_held_cube(const engine::ecs::View& view, const Scene& scene);

// It spans a metre. Only what lies in the layer, or only the rest.
engine::asset::Mesh held_cube(const qv_cube::Cube& cube, const Sim& sim, std::optional<qv_cube::Move> layer,
                              bool in_layer);

}  // namespace qv_show::fighters

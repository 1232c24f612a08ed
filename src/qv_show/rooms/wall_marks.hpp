#pragma once

#include "engine/asset/mesh.hpp"
#include "engine/scene/components.hpp"
#include "qv_sim/arena/arena.hpp"

// All walls are built alike. A biome marks its own: what lies on its floor has crept up their feet, and its light runs
// down from their top.
namespace qv_show::rooms {

// `living`: the shader draws the mark; else it is painted into the wall's colours by `paint_mark`.
engine::scene::Material wall_material(qv_sim::config::Biome biome, float wall_height, bool living);
void paint_mark(engine::asset::Mesh& wall, qv_sim::config::Biome biome, float wall_height);

}  // namespace qv_show::rooms

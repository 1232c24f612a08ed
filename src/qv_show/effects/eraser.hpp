#pragma once

#include "engine/asset/mesh.hpp"
#include "qv_show/effects/lasting.hpp"

// The quantum eraser: a ring of darkness with a pale rim that grows over the floor.
namespace qv_show::effects {

// Flat round y, so many metres in radius; darkness stands on it, `height` metres high.
engine::asset::Mesh eraser_edge(float radius, float height);

void add_eraser(const Scene& scene, Glows& glows, Lasting& lasting);

}  // namespace qv_show::effects

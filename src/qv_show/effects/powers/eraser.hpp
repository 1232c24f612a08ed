#pragma once

#include "engine/asset/mesh.hpp"
#include "qv_show/effects/glows/lasting.hpp"

// The quantum eraser: a ring of darkness with a pale rim that grows over the floor.
namespace qv_show::effects {

void add_eraser(const Scene& scene, Glows& glows, Lasting& lasting);

}  // namespace qv_show::effects

#pragma once

#include "engine/asset/mesh.hpp"
#include "engine/math.hpp"
#include "qv_sim/geom/shape.hpp"

// What shines round the whole Cube follows its outline, a square with round corners. All of it lies across z, round the
// middle of the Cube; `along` turns it.
namespace qv_show::effects {

using engine::asset::Mesh;

// Stands on the floors and reaches so many metres up.
Mesh veil(const qv_sim::geom::Shape& shape, float reach);
Mesh veil_rims(const qv_sim::geom::Shape& shape, float reach);

// The light from which the world is made, `height` metres over the floors.
struct GenesisMeshes {
    Mesh beam, trail, band, plate;
};
GenesisMeshes genesis_meshes(const qv_sim::geom::Shape& shape, float height);

engine::Quat along(std::size_t axis);

}  // namespace qv_show::effects

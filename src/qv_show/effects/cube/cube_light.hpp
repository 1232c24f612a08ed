#pragma once

#include "engine/asset/mesh.hpp"
#include "engine/math.hpp"
#include "qv_sim/geom/shape.hpp"

// Meshes for light around the whole Cube, which follow its outline, a square with round corners. They are made around
// the z axis; `along` turns them to another one.
namespace qv_show::effects {

using engine::asset::Mesh;

// Stands on the floors, `reach` metres high.
Mesh veil(const qv_sim::geom::Shape& shape, float reach);
Mesh veil_rims(const qv_sim::geom::Shape& shape, float reach);

// The light of the creation in `genesis.hpp`, `height` metres above the floors.
struct GenesisMeshes {
    Mesh beam, trail, band, plate;
};
GenesisMeshes genesis_meshes(const qv_sim::geom::Shape& shape, float height);

engine::Quat along(std::size_t axis);

}  // namespace qv_show::effects

#pragma once

#include <span>

#include "engine/asset/mesh.hpp"

namespace qv_show::kits {

// Rebuilds the mesh of a crystal so that the crystal shader can draw its facets and light their edges: every triangle
// is flat and knows how far the three sharpest lines around it are. Per corner:
//   colour  the distances to three lines, 1 at the far end of the facet; alpha: how sharp the first line is
//   uv0     how high on the crystal, from 0 to 1; the number of the facet, the same for all triangles of a plane
//   uv1     how sharp the second and the third line are
engine::asset::Mesh crystal_facets(std::span<const engine::Vec3> positions, std::span<const std::uint32_t> indices);

}  // namespace qv_show::kits

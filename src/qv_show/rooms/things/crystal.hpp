#pragma once

#include <utility>
#include <vector>

#include "engine/math.hpp"

namespace qv_show::rooms {

// Corners of a piece of a crystal's facet, scaled to a crystal 1 m high. w is the height on the crystal.
using CrystalPiece = std::vector<engine::Vec4>;

// 0 on the lower half of a crystal, then rising to 1 at its tip. `height`: from 0 to 1. The lower half is dark, or it
// would camouflage Geodes.
float clearness(float height);

// Splits a large facet along planes inside the crystal into lighter and darker pieces, each with its shade.
std::vector<std::pair<CrystalPiece, float>> split_facet(CrystalPiece facet, float shade);

}  // namespace qv_show::rooms

#pragma once

#include <utility>
#include <vector>

#include "engine/math.hpp"

namespace qv_show::rooms {

// Corners of a part of a crystal's facet, where the crystal is 1 m high; w: how high on it.
using CrystalPiece = std::vector<engine::Vec4>;

// Planes inside a crystal part its large facets into lighter and darker pieces, each with its shade.
std::vector<std::pair<CrystalPiece, float>> parted(CrystalPiece facet, float shade);

}  // namespace qv_show::rooms

#pragma once

#include <utility>
#include <vector>

#include "engine/math.hpp"

namespace qv_show::rooms {

// Corners of a part of a crystal's facet, where the crystal is 1 m high; w: how high on it.
using CrystalPiece = std::vector<engine::Vec4>;

// From 0, as high as a fighter stands before it, to 1 at its tip. It is dark where it would hide Geodes otherwise.
float clearness(float height);

// Planes inside a crystal part its large facets into lighter and darker pieces, each with its shade.
std::vector<std::pair<CrystalPiece, float>> parted(CrystalPiece facet, float shade);

}  // namespace qv_show::rooms

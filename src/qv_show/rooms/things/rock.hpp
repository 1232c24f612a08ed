#pragma once

#include <cstdint>
#include <vector>

#include "engine/math.hpp"

namespace qv_show::rooms {

// The flat faces of a rock, hewn from a box or a ball of half size 1 with a few cuts, each right across it. `coarse`:
// with as few as one sees from far away.
std::vector<std::vector<engine::Vec3>> hewn_box(std::uint64_t seed, bool coarse);
std::vector<std::vector<engine::Vec3>> hewn_ball(std::uint64_t seed, int cuts);

}  // namespace qv_show::rooms

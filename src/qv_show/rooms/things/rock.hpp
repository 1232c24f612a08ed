#pragma once

#include <cstdint>
#include <vector>

#include "engine/math.hpp"

namespace qv_show::rooms {

// The flat faces of a rock: a box or ball of half size 1, cut by a few planes. `coarse`: with fewer cuts, to be seen
// from afar.
std::vector<std::vector<engine::Vec3>> hewn_box(std::uint64_t seed, bool coarse);
std::vector<std::vector<engine::Vec3>> hewn_ball(std::uint64_t seed, int cuts);

}  // namespace qv_show::rooms

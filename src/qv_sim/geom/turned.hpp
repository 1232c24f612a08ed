#pragma once

#include <array>
#include <cstdint>

#include "qv_base/vec.hpp"
#include "qv_cube/orientation.hpp"

// Points of a block move with it: they are stored as on the solved Cube and turned by the orientation of the block.
namespace qv_sim::geom {

using qv_base::Vec3;

namespace detail {

struct Turning {
    std::array<std::uint8_t, 3> from{};  // the input coordinate of each output coordinate
    std::array<float, 3> sign{};
};

extern const std::array<Turning, qv_cube::orientation_count> turnings;

}  // namespace detail

// From the solved Cube to where the block stands now. Coordinates only change places and signs: nothing is rounded.
inline Vec3 turned(qv_cube::Orientation orientation, Vec3 v) {
    const auto& [from, sign] = detail::turnings[orientation];
    const float in[3] = {v.x, v.y, v.z};
    return {in[from[0]] * sign[0], in[from[1]] * sign[1], in[from[2]] * sign[2]};
}

// And back.
inline Vec3 turned_back(qv_cube::Orientation orientation, Vec3 v) { return turned(qv_cube::inverses[orientation], v); }

}  // namespace qv_sim::geom

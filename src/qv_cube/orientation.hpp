#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "qv_cube/shape.hpp"

namespace qv_cube {

// One of the 24 ways in which a block can be turned, 0 to 23; 0 is that of the solved Cube.
using Orientation = std::uint8_t;
inline constexpr std::size_t orientation_count = 24;

// A turned vector is matrix * vector, about the middle of the Cube. Each row holds a single 1 or -1.
using Matrix = std::array<std::array<std::int8_t, 3>, 3>;

extern const std::array<Matrix, orientation_count> orientation_matrices;

// compositions[a][b] turns by b, then by a.
extern const std::array<std::array<Orientation, orientation_count>, orientation_count> compositions;
extern const std::array<Orientation, orientation_count> inverses;

// turned_faces[o][index(face)] is the face that `face` becomes when turned by o.
extern const std::array<std::array<Face, 6>, orientation_count> turned_faces;

}  // namespace qv_cube

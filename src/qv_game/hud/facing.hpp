#pragma once

#include <array>
#include <optional>
#include <vector>

#include "qv_base/vec.hpp"
#include "qv_cube/cube.hpp"

namespace qv_game {

using qv_base::Vec3;

Vec3 normal_of(qv_cube::Face face);
qv_cube::Face face_towards(Vec3 way);

// A face of the Cube as somebody on it sees it. All three run along axes of the Cube.
struct Facing {
    Vec3 normal, forward, right;
};
Facing facing_of(qv_cube::Face face, Vec3 look);

// The room that the block there shows on a face. Places count from the middle of the Cube, two for each block.
std::optional<qv_cube::Room> room_at(const qv_cube::Cube& cube, qv_cube::Face face, Vec3 place);

// The rooms over the edges of the face: on the left, ahead, on the right, behind; each from ahead or from the left.
std::array<std::vector<std::optional<qv_cube::Room>>, 4> rooms_around(const qv_cube::Cube& cube, const Facing& facing);

}  // namespace qv_game

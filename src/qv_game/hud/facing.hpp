#pragma once

#include <array>
#include <optional>
#include <vector>

#include "qv_base/vec.hpp"
#include "qv_cube/cube.hpp"
#include "qv_film/arrows.hpp"
#include "qv_sim/sim/ids.hpp"

namespace qv_game {

using qv_base::Vec3;

Vec3 normal_of(qv_cube::Face face);
qv_cube::Face face_towards(Vec3 way);

// Which way is up on the map. It stays as it is when the player merely looks around, turns with his room, and follows
// him straight over an edge of the Cube.
struct MapUp {
    qv_sim::sim::FighterId fighter = qv_sim::sim::no_fighter;
    qv_cube::Room room = 0;
    Vec3 way;  // relative to the room's block

    void follow(const qv_cube::Cube& cube, qv_sim::sim::FighterId now, qv_cube::Room now_in, Vec3 look);
    Vec3 now(const qv_cube::Cube& cube) const;
};

// The room on a face whose block is at `place`, which counts from the middle of the Cube, two for each block.
std::optional<qv_cube::Room> room_at(const qv_cube::Cube& cube, qv_cube::Face face, Vec3 place);

// The rooms beyond the edges of the face: on the left, ahead, on the right, behind. Each row begins ahead or on the
// left.
std::array<std::vector<std::optional<qv_cube::Room>>, 4> rooms_around(const qv_cube::Cube& cube,
                                                                      const qv_film::TurnAxes& facing);

}  // namespace qv_game

#pragma once

#include <optional>

#include "qv_cube/graph.hpp"
#include "qv_sim/arena/arena.hpp"

namespace qv_sim::nav {

// The border between two rooms, as each of them sees it.
struct Passage {
    map::RoomSide out{}, in{};
};
std::optional<Passage> passage_between(const arena::Site& site, const qv_cube::RoomGraph& graph, qv_cube::Room from,
                                       qv_cube::Room to);

// The place in the next room that lies `beyond` metres past a point of the border.
qv_base::Vec2 point_past_border(const arena::Site& site, qv_cube::Room to, map::RoomSide in, qv_base::Vec3 crossing,
                                float beyond);

}  // namespace qv_sim::nav

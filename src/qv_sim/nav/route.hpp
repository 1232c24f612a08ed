#pragma once

#include <vector>

#include "qv_cube/cube.hpp"
#include "qv_cube/graph.hpp"
#include "qv_sim/arena/arena.hpp"

namespace qv_sim::nav {

struct Journey {
    qv_cube::Room from = 0;
    qv_cube::Room to = 0;
    qv_base::Vec3 goal;         // where in the last room
    bool phases_walls = false;  // may cross the borders of Regolith anywhere, not only through their gates
};

// The rooms of the cheapest route from the goal back to the start, both included; none when a turning layer is between
// them. A dark room costs as much as three lit ones. Among routes of equal cost, each step back from the goal takes the
// nearest gate. `graph` is that of the site's Cube.
void find_route(const arena::Site& site, const qv_cube::RoomGraph& graph, const qv_cube::RoomSet& lit,
                const Journey& journey, std::vector<qv_cube::Room>& rooms);

}  // namespace qv_sim::nav

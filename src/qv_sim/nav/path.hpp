#pragma once

#include <cstdint>
#include <vector>

#include "qv_sim/nav/grid.hpp"

// The cheapest way between two points of one room.
namespace qv_sim::nav {

// How much dearer than plain floor a step is. Infinity keeps out; other numbers count from 1 to 100. Live tracks cost
// what lava costs, all other ground is plain.
struct Weights {
    float grass = 1, water = 1, lava = 1, spores = 1;
};

// Room to work in, kept from search to search so that none allocates. A finished search leaves its way in `points`.
struct Search {
    std::vector<Vec2> points;

    std::vector<std::uint32_t> cost;           // by cell, from the start
    std::vector<std::uint32_t> reached, done;  // the search that last did so
    std::vector<std::uint16_t> parent;
    std::vector<std::uint64_t> open;
    std::vector<std::uint16_t> cells;
    std::uint32_t number = 0;
};

// False, with no points, when there is no way. A start where one can't stand is moved to the nearest free cell, which
// then is the first point; otherwise the start is not among them. With `shy`, cells near a dear zone cost more.
bool find_path(const Grid& grid, const Weights& weights, bool shy, Search& search, Vec2 from, Vec2 to);

}  // namespace qv_sim::nav

#pragma once

#include <cstdint>
#include <vector>

#include "qv_sim/nav/grid.hpp"

// The cheapest path between two points of one room.
namespace qv_sim::nav {

// The cost of a step as a multiple of that on plain floor. Infinity forbids a zone; other values are clamped to 1 to
// 100. Tracks cost as much as lava, all other zones as much as plain floor.
struct Weights {
    float grass = 1, water = 1, lava = 1, spores = 1;
};

// Working memory, reused so that searches rarely allocate. A search leaves its path in `points`.
struct Search {
    std::vector<Vec2> points;

    std::vector<std::uint32_t> cost;           // by cell, from the start
    std::vector<std::uint32_t> reached, done;  // the number of the search that last did so
    std::vector<std::uint16_t> parent;
    std::vector<std::uint64_t> open;
    std::vector<std::uint16_t> cells;
    std::uint32_t number = 0;
};

// Returns false, with no points, when there is no path. A start where one can't stand is moved to the nearest free
// cell, which then is the first point; otherwise the points don't include the start. With `avoid_halos`, cells near an
// expensive zone cost more.
bool find_path(const Grid& grid, const Weights& weights, bool avoid_halos, Search& search, Vec2 from, Vec2 to);

}  // namespace qv_sim::nav

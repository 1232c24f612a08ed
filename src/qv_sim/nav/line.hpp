#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

#include "qv_sim/nav/grid.hpp"

namespace qv_sim::nav {

// Visits the cells under the straight line between two points of the floor, in order, while `enter(column, row)`
// returns true. Where the line runs through a corner of four cells, it visits the two cells beside it, too.
template <class Enter>
bool visit_cells_on_line(const Grid& grid, Vec2 from, Vec2 to, Enter&& enter) {
    if (!on_floor(grid, from) || !on_floor(grid, to)) return false;
    const auto in_cells = [&](Vec2 p) {
        return Vec2{std::clamp(p.x, 0.0f, grid.reach.x) / cell_size, std::clamp(p.y, 0.0f, grid.reach.y) / cell_size};
    };
    const auto cell = [&](float x, std::size_t axis) {
        const int index = static_cast<int>(x);
        return grid.ridge[axis] ? index : std::min(index, grid.side - 1);
    };
    const Vec2 a = in_cells(from), b = in_cells(to), way = b - a;
    int column = cell(a.x, 0), row = cell(a.y, 1);
    const int last_column = cell(b.x, 0), last_row = cell(b.y, 1);
    if (!enter(column, row)) return false;

    // As fractions of the line: where it crosses the next border of a column or row, and the steps between borders.
    const auto first_border = [](float start, float distance, int index) {
        if (distance == 0) return std::numeric_limits<float>::infinity();
        return (static_cast<float>(index + (distance > 0 ? 1 : 0)) - start) / distance;
    };
    float next_column = first_border(a.x, way.x, column), next_row = first_border(a.y, way.y, row);
    const float column_width = 1 / std::abs(way.x), row_width = 1 / std::abs(way.y);
    const int right = way.x > 0 ? 1 : -1, down = way.y > 0 ? 1 : -1;

    while (column != last_column || row != last_row) {
        const bool across = column != last_column && (row == last_row || next_column <= next_row);
        const bool along = row != last_row && (column == last_column || next_row <= next_column);
        if (across && along && !(enter(column + right, row) && enter(column, row + down))) return false;
        if (across) {
            column += right;
            next_column += column_width;
        }
        if (along) {
            row += down;
            next_row += row_width;
        }
        if (!enter(column, row)) return false;
    }
    return true;
}

}  // namespace qv_sim::nav

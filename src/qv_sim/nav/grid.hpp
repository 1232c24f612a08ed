#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "qv_base/vec.hpp"
#include "qv_sim/arena/layout.hpp"
#include "qv_sim/map/room_frame.hpp"

// Where in a room a body can stand: the floor as cells of half a metre. Points are (u, v) of the room. Past a far side
// that is a ridge of the Cube the room goes on to the middle of the rounded edge, and so does everything here.
namespace qv_sim::nav {

using qv_base::Vec2;

inline constexpr float cell_size = 0.5f;

// What a grid is made from.
struct Ground {
    float flat = 0;         // the side of the flat floor
    float edge_radius = 0;  // of the rounding past a ridge
    std::array<map::Wall, 4> walls;
    float body_radius = 0, body_height = 0;
    std::span<const arena::Piece> pieces;
    std::span<const arena::Zone> zones;
};

struct Cell {
    bool free = false;
    std::uint8_t zone = 0;   // its kind + 1; 0 is plain floor
    std::uint8_t halo = 0;   // kind + 1 of a zone that is near, for cells of plain floor
    std::uint8_t moves = 0;  // a bit for each open step, in the order of `steps`

    friend bool operator==(Cell, Cell) = default;
};

struct Step {
    int column = 0, row = 0;
    std::uint32_t cost = 0;
};
inline constexpr std::array<Step, 8> steps = {{{1, 0, 1000},
                                               {-1, 0, 1000},
                                               {0, 1, 1000},
                                               {0, -1, 1000},
                                               {1, 1, 1414},
                                               {1, -1, 1414},
                                               {-1, 1, 1414},
                                               {-1, -1, 1414}}};

struct Grid {
    int side = 0;             // cells along a side of the flat floor
    std::vector<Cell> cells;  // row by row: a row runs along u
    Vec2 reach;               // how far the room goes
    float flat = 0;
    float edge_radius = 0;
    float body_radius = 0;
    std::array<bool, 2> ridge{};  // whether the far side of u and of v is a ridge
    std::array<float, 2> fence_gate_from{}, fence_gate_to{};

    const Cell& at(int column, int row) const {
        return cells[static_cast<std::size_t>(row) * static_cast<std::size_t>(side) + static_cast<std::size_t>(column)];
    }
    Cell& at(int column, int row) { return const_cast<Cell&>(std::as_const(*this).at(column, row)); }

    friend bool operator==(const Grid&, const Grid&) = default;
};
Grid build_grid(const Ground& ground);

constexpr Vec2 cell_center(int column, int row) {
    return {(static_cast<float>(column) + 0.5f) * cell_size, (static_cast<float>(row) + 0.5f) * cell_size};
}

// The index of the cell of the flat floor that is nearest to a point of the room.
std::size_t cell_under(const Grid& grid, Vec2 point);

// For any cell up to the reach of the room.
bool cell_free(const Grid& grid, int column, int row);

// Whether a point belongs to the room; and whether a body can stand there.
bool on_floor(const Grid& grid, Vec2 point);
bool free_at(const Grid& grid, Vec2 point);

std::optional<config::ZoneKind> zone_at(const Grid& grid, Vec2 point);
std::optional<config::ZoneKind> zone_near(const Grid& grid, Vec2 point);  // also one within 0.75 m

// The nearest free cell, of those that fit.
std::optional<Vec2> nearest_free_cell(const Grid& grid, Vec2 point, const std::function<bool(Vec2)>& fits = {});
Vec2 nearest_free_point(const Grid& grid, Vec2 point);  // unchanged if it is free, or if no cell is

// Whether every cell that the straight line crosses is free.
bool line_free(const Grid& grid, Vec2 from, Vec2 to);

}  // namespace qv_sim::nav

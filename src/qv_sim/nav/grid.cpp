#include "qv_sim/nav/grid.hpp"

#include <algorithm>
#include <cmath>
#include <limits>

#include "qv_base/numbers.hpp"
#include "qv_sim/arena/walls.hpp"
#include "qv_sim/geom/footprint.hpp"
#include "qv_sim/geom/solid.hpp"
#include "qv_sim/nav/line.hpp"

namespace qv_sim::nav {

namespace {

using qv_base::saturate;

constexpr float clearance = 0.15f;  // between a body and everything solid
constexpr float halo_width = 0.75f;
constexpr float slack = 0.001f;  // points on the edge may be off by rounding

float hypotenuse(float a, float b) { return std::sqrt(a * a + b * b); }

// From a point, `off` from the faces of a wall and `along` it, to the solid parts beside the gate.
float distance_to_wall(float off, float along, float gate_from, float gate_to) {
    return std::min(hypotenuse(std::max(along - gate_from, 0.0f), off),
                    hypotenuse(std::max(gate_to - along, 0.0f), off));
}

struct CellRange {
    int from_column, to_column, from_row, to_row;
};
// The cells whose centres may lie within a rectangle grown by a margin.
CellRange cells_around(const Grid& grid, const geom::Rect& box, float margin) {
    const auto cell = [&](float x) { return std::clamp(saturate<int>(std::floor(x / cell_size)), 0, grid.side - 1); };
    return {cell(box.min.x - margin), cell(box.max.x + margin), cell(box.min.y - margin), cell(box.max.y + margin)};
}

template <class Visit>
void for_each_cell(Grid& grid, const geom::Rect& box, float margin, Visit&& visit) {
    if (box.max.x + margin < 0 || box.max.y + margin < 0 || box.min.x - margin > grid.flat ||
        box.min.y - margin > grid.flat)
        return;
    const CellRange range = cells_around(grid, box, margin);
    for (int row = range.from_row; row <= range.to_row; ++row)
        for (int column = range.from_column; column <= range.to_column; ++column)
            visit(grid.at(column, row), cell_center(column, row));
}

void block_walls(Grid& grid, const Ground& ground) {
    const float margin = arena::wall_half_thickness + ground.body_radius + clearance;
    for (std::size_t side = 0; side < ground.walls.size(); ++side) {
        const map::Wall& wall = ground.walls[side];
        if (wall.border != qv_cube::Border::seam) continue;
        const bool crosses_u = map::across(static_cast<map::RoomSide>(side)) == 0;
        const float place = map::is_far(static_cast<map::RoomSide>(side)) ? ground.flat : 0;
        const geom::Rect strip =
            crosses_u ? geom::Rect{{place, 0}, {place, ground.flat}} : geom::Rect{{0, place}, {ground.flat, place}};
        for_each_cell(grid, strip, margin, [&](Cell& cell, Vec2 center) {
            const float off =
                std::max(std::abs((crosses_u ? center.x : center.y) - place) - arena::wall_half_thickness, 0.0f);
            const float along = crosses_u ? center.y : center.x;
            if (distance_to_wall(off, along, wall.gate_from, wall.gate_to) - ground.body_radius < clearance)
                cell.free = false;
        });
    }
}

// How near a solid comes to a body that stands upright at a point.
float distance_to_body(const geom::Solid& solid, float radius, float height, Vec2 at) {
    const float low = radius, high = std::max(height - radius, radius);
    const bool upright = solid.turn == geom::PlaneTurn{} || (solid.turn.a != 2 && solid.turn.b != 2);
    if (!upright) return geom::nearest(solid, {at.x, at.y, low}, {at.x, at.y, high}).distance;
    // A solid that is symmetric about its middle height is nearest there.
    return geom::nearest(solid, {at.x, at.y, std::clamp(solid.center.z, low, high)}).distance;
}

void block_pieces(Grid& grid, const Ground& ground) {
    const float margin = ground.body_radius + clearance;
    for (const arena::Piece& piece : ground.pieces) {
        const geom::Box box = geom::bounds(piece.solid);
        for_each_cell(grid, {{box.min.x, box.min.y}, {box.max.x, box.max.y}}, margin, [&](Cell& cell, Vec2 center) {
            if (cell.free && distance_to_body(piece.solid, ground.body_radius, ground.body_height, center) < margin)
                cell.free = false;
        });
    }
}

void mark_zones(Grid& grid, std::span<const arena::Zone> zones) {
    for (const arena::Zone& zone : zones) {
        const auto value = static_cast<std::uint8_t>(static_cast<int>(zone.kind) + 1);
        for_each_cell(grid, geom::bounds(zone.shape), 0, [&](Cell& cell, Vec2 center) {
            if (cell.zone == 0 && geom::contains(zone.shape, center)) cell.zone = value;
        });
    }
    for (const arena::Zone& zone : zones) {
        const auto value = static_cast<std::uint8_t>(static_cast<int>(zone.kind) + 1);
        for_each_cell(grid, geom::bounds(zone.shape), halo_width, [&](Cell& cell, Vec2 center) {
            if (cell.zone == 0 && cell.halo == 0 && geom::gap(zone.shape, center) <= halo_width) cell.halo = value;
        });
    }
}

void open_moves(Grid& grid) {
    const auto free = [&](int column, int row) {
        return column >= 0 && row >= 0 && column < grid.side && row < grid.side && grid.at(column, row).free;
    };
    for (int row = 0; row < grid.side; ++row)
        for (int column = 0; column < grid.side; ++column) {
            if (!grid.at(column, row).free) continue;
            std::uint8_t open = 0;
            for (std::size_t i = 0; i < steps.size(); ++i) {
                const auto [right, down, cost] = steps[i];
                if (free(column + right, row + down) && free(column + right, row) && free(column, row + down))
                    open |= static_cast<std::uint8_t>(1u << i);
            }
            grid.at(column, row).moves = open;
        }
}

// The fence on a ridge of the Cube, seen from the cells that lie past the flat floor on its rounding. `beyond` and
// `along` are the centre's coordinates across and along the ridge.
bool fence_blocks(const Grid& grid, std::size_t axis, float beyond, float along) {
    constexpr float sqrt_half = 0.70710677f, sqrt_sixth = 0.4082483f;
    const float turn = std::clamp((beyond - grid.flat) / grid.edge_radius, 0.0f, 1.0f);
    const float other_turn = grid.ridge[1 - axis] ? std::clamp((along - grid.flat) / grid.edge_radius, 0.0f, 1.0f) : 0;
    const float rest = 1 - turn * turn - other_turn * other_turn;
    if (rest < 0) return true;
    const float up = std::sqrt(rest);
    const float center_radius = grid.edge_radius + grid.body_radius;
    const float to_plane = (up - turn) * sqrt_half * center_radius;
    if (other_turn > 0 && to_plane < 0) return true;  // the neighbour's part of the corner
    float off = std::max(std::abs(to_plane) - arena::wall_half_thickness, 0.0f);
    const float past_end = (2 * other_turn - turn - up) * sqrt_sixth * center_radius;
    if (past_end > 0) off = hypotenuse(past_end, off);
    return distance_to_wall(off, along, grid.fence_gate_from[axis], grid.fence_gate_to[axis]) - grid.body_radius <
           clearance;
}

// Past both far sides a third of the Cube's rounded vertex belongs to the room.
bool in_own_corner(const Grid& grid, Vec2 point) {
    if (!grid.ridge[0] || !grid.ridge[1] || point.x <= grid.flat || point.y <= grid.flat) return true;
    const float u = (point.x - grid.flat) / grid.edge_radius, v = (point.y - grid.flat) / grid.edge_radius;
    const float up = std::sqrt(std::max(1 - u * u - v * v, 0.0f));
    const float tolerance = -slack * 1.4142135f / grid.edge_radius;
    return up - u >= tolerance && up - v >= tolerance;
}

int cell_index(float x) { return static_cast<int>(std::min(2 * std::max(x, 0.0f), 65535.0f)); }

std::optional<config::ZoneKind> kind_of(std::uint8_t value) {
    if (value == 0) return std::nullopt;
    return static_cast<config::ZoneKind>(value - 1);
}

const Cell* flat_cell(const Grid& grid, Vec2 point) {
    if (!(point.x >= 0 && point.y >= 0 && point.x <= grid.flat && point.y <= grid.flat)) return nullptr;
    return &grid.cells[cell_under(grid, point)];
}

}  // namespace

Grid build_grid(const Ground& ground) {
    constexpr float sqrt_half = 0.70710677f;
    Grid grid;
    grid.side = std::max(saturate<int>(std::floor(2 * ground.flat)), 1);
    grid.flat = ground.flat;
    grid.edge_radius = ground.edge_radius;
    grid.body_radius = ground.body_radius;
    for (auto far : {map::RoomSide::u_end, map::RoomSide::v_end}) {
        const map::Wall& wall = ground.walls[map::index(far)];
        const std::size_t axis = map::across(far);
        grid.ridge[axis] = wall.border == qv_cube::Border::ridge;
        grid.fence_gate_from[axis] = wall.gate_from;
        grid.fence_gate_to[axis] = wall.gate_to;
    }
    const float past_ridge = ground.flat + ground.edge_radius * sqrt_half;
    grid.reach = {grid.ridge[0] ? past_ridge : ground.flat, grid.ridge[1] ? past_ridge : ground.flat};
    grid.cells.assign(static_cast<std::size_t>(grid.side) * static_cast<std::size_t>(grid.side), Cell{.free = true});
    block_walls(grid, ground);
    block_pieces(grid, ground);
    mark_zones(grid, ground.zones);
    open_moves(grid);
    return grid;
}

std::size_t cell_under(const Grid& grid, Vec2 point) {
    const int column = std::min(cell_index(point.x), grid.side - 1), row = std::min(cell_index(point.y), grid.side - 1);
    return static_cast<std::size_t>(row * grid.side + column);
}

bool cell_free(const Grid& grid, int column, int row) {
    if (column < 0 || row < 0) return false;
    if (column >= grid.side || row >= grid.side) {
        const Vec2 center = cell_center(column, row);
        if (grid.ridge[0] && center.x > grid.flat && fence_blocks(grid, 0, center.x, center.y)) return false;
        if (grid.ridge[1] && center.y > grid.flat && fence_blocks(grid, 1, center.y, center.x)) return false;
    }
    return grid.at(std::min(column, grid.side - 1), std::min(row, grid.side - 1)).free;
}

bool on_floor(const Grid& grid, Vec2 point) {
    return point.x >= -slack && point.y >= -slack && point.x <= grid.reach.x + slack &&
           point.y <= grid.reach.y + slack && in_own_corner(grid, point);
}

bool free_at(const Grid& grid, Vec2 point) {
    if (!on_floor(grid, point)) return false;
    const int column = cell_index(point.x), row = cell_index(point.y);
    return cell_free(grid, grid.ridge[0] ? column : std::min(column, grid.side - 1),
                     grid.ridge[1] ? row : std::min(row, grid.side - 1));
}

std::optional<config::ZoneKind> zone_at(const Grid& grid, Vec2 point) {
    const Cell* cell = flat_cell(grid, point);
    return cell ? kind_of(cell->zone) : std::nullopt;
}

std::optional<config::ZoneKind> zone_near(const Grid& grid, Vec2 point) {
    const Cell* cell = flat_cell(grid, point);
    return cell ? kind_of(cell->zone != 0 ? cell->zone : cell->halo) : std::nullopt;
}

// Searches ring after ring of cells around the point. Of two that are equally near, the lower row wins, then the lower
// column.
std::optional<Vec2> nearest_free_cell(const Grid& grid, Vec2 point, const std::function<bool(Vec2)>& fits) {
    const auto clamped = [](float x, float limit) { return qv_base::min_number(qv_base::max_number(x, 0), limit); };
    const Vec2 from{clamped(point.x, grid.reach.x), clamped(point.y, grid.reach.y)};
    const int last_column = grid.ridge[0] ? cell_index(grid.reach.x) : grid.side - 1;
    const int last_row = grid.ridge[1] ? cell_index(grid.reach.y) : grid.side - 1;
    const int column = std::min(cell_index(from.x), last_column), row = std::min(cell_index(from.y), last_row);

    std::optional<Vec2> best;
    float best_distance = std::numeric_limits<float>::infinity();
    const auto consider = [&](int c, int r) {
        if (c < 0 || c > last_column || !cell_free(grid, c, r)) return;
        const Vec2 center = cell_center(c, r);
        const Vec2 at{std::min(center.x, grid.reach.x), std::min(center.y, grid.reach.y)};
        const float distance = dot(at - from, at - from);
        if (distance < best_distance && (!fits || fits(at))) {
            best = at;
            best_distance = distance;
        }
    };
    for (int ring = 0; ring <= std::max(last_column, last_row); ++ring) {
        const float nearest_yet = static_cast<float>(ring - 1) * cell_size;
        if (ring >= 2 && best_distance < nearest_yet * nearest_yet) break;
        for (int r = std::max(row - ring, 0); r <= std::min(row + ring, last_row); ++r) {
            const bool whole_row = std::abs(r - row) == ring;
            for (int c = column - ring; c <= column + ring; c += whole_row || ring == 0 ? 1 : 2 * ring) consider(c, r);
        }
    }
    return best;
}

Vec2 nearest_free_point(const Grid& grid, Vec2 point) {
    return free_at(grid, point) ? point : nearest_free_cell(grid, point).value_or(point);
}

bool line_free(const Grid& grid, Vec2 from, Vec2 to) {
    return visit_cells_on_line(grid, from, to, [&](int column, int row) { return cell_free(grid, column, row); });
}

}  // namespace qv_sim::nav

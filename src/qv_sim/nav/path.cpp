#include "qv_sim/nav/path.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <limits>

#include "qv_base/invariant.hpp"
#include "qv_base/numbers.hpp"
#include "qv_sim/config/props.hpp"
#include "qv_sim/nav/line.hpp"

namespace qv_sim::nav {

namespace {

constexpr std::uint32_t plain = 1000;
constexpr std::uint32_t halo_cost = 4000;
constexpr std::uint32_t escape_cost = 100000;  // of a forbidden zone that the path starts in
constexpr std::uint32_t forbidden = std::numeric_limits<std::uint32_t>::max();

struct Costs {
    std::array<std::uint32_t, config::zone_kind_count + 1> by_zone;  // by Cell::zone
    bool avoid_halos = false;
    bool all_plain = false;

    std::uint32_t of(Cell cell) const {
        if (cell.zone != 0 || !avoid_halos || cell.halo == 0) return by_zone[cell.zone];
        return by_zone[cell.halo] <= halo_cost ? plain : halo_cost;
    }
};

std::uint32_t cost_of(float weight) {
    if (weight == std::numeric_limits<float>::infinity()) return forbidden;
    return qv_base::saturate<std::uint32_t>(
        qv_base::round_half_away(qv_base::min_number(qv_base::max_number(weight, 1), 100) * 1000));
}

Costs costs_of(const Weights& weights, bool avoid_halos) {
    Costs costs{{plain, cost_of(weights.grass), cost_of(weights.water), cost_of(weights.lava), cost_of(weights.spores),
                 cost_of(weights.lava), plain, plain, plain},
                avoid_halos,
                false};
    costs.all_plain = std::ranges::all_of(costs.by_zone, [](auto cost) { return cost == plain; });
    return costs;
}

struct CellNumbers {
    int side;

    Vec2 center(std::uint16_t cell) const { return cell_center(cell % side, cell / side); }
    std::uint32_t estimate(std::uint16_t from, std::uint16_t to) const {
        const int right = std::abs(from % side - to % side), down = std::abs(from / side - to / side);
        const int diagonal = std::min(right, down);
        return static_cast<std::uint32_t>((std::max(right, down) - diagonal) * 1000 + diagonal * 1414);
    }
};

std::uint32_t add(std::uint32_t a, std::uint32_t b) { return qv_base::add_ticks(a, b); }

std::uint32_t step_cost(std::uint32_t base, std::uint32_t from, std::uint32_t to) {
    if (from == plain && to == plain) return base;
    const std::uint64_t cost = std::uint64_t{base} * (std::uint64_t{from} + to) / 2000;
    return qv_base::saturate<std::uint32_t>(cost);
}

void begin(Search& search, std::size_t cells) {
    search.points.clear();
    search.open.clear();
    search.cells.clear();
    if (search.cost.size() < cells) {
        search.cost.resize(cells);
        search.reached.resize(cells);
        search.done.resize(cells);
        search.parent.resize(cells);
    }
    if (search.number == std::numeric_limits<std::uint32_t>::max()) {
        std::ranges::fill(search.reached, 0u);
        std::ranges::fill(search.done, 0u);
        search.number = 0;
    }
    ++search.number;
}

// A*. Leaves the cells of the cheapest path in `search.cells`, first to last. The smallest of the open keys goes first:
// the estimated cost of the whole path, then the estimated cost of its rest, then the index of the cell.
bool search_cells(const Grid& grid, const Costs& costs, Search& search, std::uint16_t from, std::uint16_t to) {
    const CellNumbers numbers{grid.side};
    const auto reach = [&](std::uint16_t cell, std::uint32_t cost, std::uint16_t parent) {
        const std::uint32_t rest = numbers.estimate(cell, to);
        search.reached[cell] = search.number;
        search.cost[cell] = cost;
        search.parent[cell] = parent;
        search.open.push_back(std::uint64_t{add(cost, rest)} << 32 | std::uint64_t{std::min(rest, 65535u)} << 16 |
                              cell);
        std::ranges::push_heap(search.open, std::greater{});
    };
    reach(from, 0, from);
    while (!search.open.empty()) {
        std::ranges::pop_heap(search.open, std::greater{});
        const auto cell = static_cast<std::uint16_t>(search.open.back());
        search.open.pop_back();
        if (search.done[cell] == search.number) continue;
        search.done[cell] = search.number;
        if (cell == to) {
            for (std::uint16_t c = to; c != from; c = search.parent[c]) search.cells.push_back(c);
            search.cells.push_back(from);
            std::ranges::reverse(search.cells);
            return true;
        }
        const Cell& here = grid.cells[cell];
        const std::uint32_t here_cost = costs.of(here) == forbidden ? plain : costs.of(here);
        for (std::size_t i = 0; i < steps.size(); ++i) {
            if ((here.moves >> i & 1) == 0) continue;
            const auto next = static_cast<std::uint16_t>(cell + steps[i].row * grid.side + steps[i].column);
            if (search.done[next] == search.number) continue;
            const std::uint32_t next_cost = costs.of(grid.cells[next]);
            if (next_cost == forbidden) continue;
            const std::uint32_t cost = add(search.cost[cell], step_cost(steps[i].cost, here_cost, next_cost));
            if (search.reached[next] == search.number && search.cost[next] <= cost) continue;
            reach(next, cost, cell);
        }
    }
    return false;
}

// Whether a straight line can replace some cells of the path: it has to be free and cross nothing more expensive.
bool can_shortcut(const Grid& grid, const Costs& costs, std::span<const std::uint16_t> instead_of, Vec2 from, Vec2 to) {
    if (costs.all_plain) return line_free(grid, from, to);
    std::uint32_t highest_cost = plain;
    for (auto cell : instead_of) highest_cost = std::max(highest_cost, costs.of(grid.cells[cell]));
    return visit_cells_on_line(grid, from, to, [&](int column, int row) {
        return cell_free(grid, column, row) &&
               costs.of(grid.at(std::min(column, grid.side - 1), std::min(row, grid.side - 1))) <= highest_cost;
    });
}

// Turns the cells into a few straight legs.
void straighten(const Grid& grid, const Costs& costs, Search& search, Vec2 from, Vec2 to) {
    const CellNumbers numbers{grid.side};
    const std::span<const std::uint16_t> cells = search.cells;
    const std::size_t last = cells.size() - 1;
    const auto clear = [&](Vec2 anchor, std::size_t first, std::size_t end) {
        const Vec2 target = end == last ? to : numbers.center(cells[end]);
        return can_shortcut(grid, costs, cells.subspan(first, end - first + 1), anchor, target);
    };
    std::size_t at = 0;
    while (at < last && !clear(from, at, last)) {
        std::size_t next = at + 1;  // one step can always be walked
        while (next + 1 < last && clear(from, at, next + 1)) ++next;
        if (next == last) break;
        from = numbers.center(cells[next]);
        search.points.push_back(from);
        at = next;
    }
    if (search.points.empty() || !(search.points.back() == to)) search.points.push_back(to);
}

}  // namespace

bool find_path(const Grid& grid, const Weights& weights, bool avoid_halos, Search& search, Vec2 from, Vec2 to) {
    qv_base::invariant(grid.cells.size() <= 65536, "grid cells fit in u16");
    begin(search, grid.cells.size());
    Costs costs = costs_of(weights, avoid_halos);
    const auto zone_cost = [&](Vec2 point) -> std::uint32_t& {
        return costs.by_zone[grid.cells[cell_under(grid, point)].zone];
    };

    if (on_floor(grid, from) && zone_cost(from) == forbidden) zone_cost(from) = escape_cost;
    if (!free_at(grid, to) || zone_cost(to) == forbidden) return false;
    const bool moved = !free_at(grid, from);
    if (moved) {
        const auto free = nearest_free_cell(grid, from);
        if (!free || !on_floor(grid, *free)) return false;
        from = *free;
    }
    const auto start = static_cast<std::uint16_t>(cell_under(grid, from));
    if (!search_cells(grid, costs, search, start, static_cast<std::uint16_t>(cell_under(grid, to)))) return false;
    if (moved && search.cells.size() > 1) search.points.push_back(from);
    straighten(grid, costs, search, from, to);
    return true;
}

}  // namespace qv_sim::nav

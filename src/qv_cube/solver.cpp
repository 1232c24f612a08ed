#include "qv_cube/solver.hpp"

#include <algorithm>
#include <array>
#include <fmt/format.h>
#include <future>
#include <numeric>

#include "qv_base/invariant.hpp"

namespace qv_cube {

namespace {

constexpr std::size_t corner_count = 8;
constexpr std::size_t move_count = 6;
constexpr std::size_t twist_count = 729;  // 3^6: the corners 1 to 6; the twist of corner 7 follows from them
constexpr std::array<Move, move_count> solver_moves{{{0, 0, 1}, {1, 0, 1}, {0, 1, 1}, {1, 1, 1}, {0, 2, 1}, {1, 2, 1}}};
constexpr std::uint8_t unknown = 255;

// Which block is in each corner from 1 to 7. Corner and block numbers are x + 2 y + 4 z of the cell.
using Arrangement = std::array<std::uint8_t, corner_count - 1>;
using Twists = std::array<std::uint8_t, corner_count>;

std::size_t corner_of(Cell cell) { return static_cast<std::size_t>(cell.x + 2 * cell.y + 4 * cell.z); }

// Where a block ends up, and its twist there: the steps from z to the axis that its own z side now faces, counted in
// the corner's own sense of rotation, so that twists simply add up.
struct Corner {
    std::size_t corner;
    std::uint8_t twist;
};
Corner corner_of(std::size_t block, Orientation orientation) {
    const Cell cell = geometry(2).turned_cells[block][orientation];
    const bool odd = (cell.x + cell.y + cell.z) % 2 != 0;
    const int axis = axis_of(turned_faces[orientation][index(Face::z_pos)]);
    return {corner_of(cell), static_cast<std::uint8_t>((odd ? 2 - axis : axis + 1) % 3)};
}

std::size_t twist_number(const Twists& twists) {
    return std::accumulate(twists.begin() + 1, twists.begin() + 7, std::size_t{0},
                           [](std::size_t number, std::uint8_t twist) { return number * 3 + twist; });
}

Twists twists_of(std::size_t number) {
    Twists twists{};
    int sum = 0;
    for (std::size_t corner = 6; corner > 0; --corner, number /= 3) {
        twists[corner] = static_cast<std::uint8_t>(number % 3);
        sum += twists[corner];
    }
    twists[7] = static_cast<std::uint8_t>((3 - sum % 3) % 3);
    return twists;
}

// A state is an arrangement and its twists, and a move changes each independently of the other.
struct Solver {
    std::vector<Arrangement> arrangements;  // sorted
    std::vector<std::array<std::uint16_t, move_count>> arrangement_after;
    std::array<std::array<std::uint16_t, move_count>, twist_count> twists_after{};
    std::vector<std::uint8_t> distances;  // turns to the solved state, by state

    std::size_t number_of(const Arrangement& arrangement) const {
        return static_cast<std::size_t>(std::ranges::lower_bound(arrangements, arrangement) - arrangements.begin());
    }
    std::size_t state_after(std::size_t state, std::size_t move) const {
        return arrangement_after[state / twist_count][move] * twist_count + twists_after[state % twist_count][move];
    }
    std::size_t state_of(const Cube& cube) const {
        Arrangement arrangement{};
        Twists twists{};
        for (std::size_t block = 1; block < corner_count; ++block) {
            const Orientation seen = compositions[inverses[cube.orientations[0]]][cube.orientations[block]];
            const Corner at = corner_of(block, seen);
            arrangement[at.corner - 1] = static_cast<std::uint8_t>(block);
            twists[at.corner] = at.twist;
        }
        return number_of(arrangement) * twist_count + twist_number(twists);
    }
};

void fill_moves(Solver& solver) {
    Arrangement arrangement;
    std::iota(arrangement.begin(), arrangement.end(), std::uint8_t{1});
    do solver.arrangements.push_back(arrangement);
    while (std::ranges::next_permutation(arrangement).found);
    solver.arrangement_after.resize(solver.arrangements.size());

    for (std::size_t move = 0; move < move_count; ++move) {
        std::array<Corner, corner_count> carried;
        for (std::size_t corner = 0; corner < corner_count; ++corner) {
            const bool turns = geometry(2).home_cells[corner][solver_moves[move].axis] == 1;
            carried[corner] = corner_of(corner, turns ? quarter_turn(solver_moves[move]) : Orientation{0});
        }
        for (std::size_t i = 0; i < solver.arrangements.size(); ++i) {
            Arrangement after{};
            for (std::size_t corner = 1; corner < corner_count; ++corner)
                after[carried[corner].corner - 1] = solver.arrangements[i][corner - 1];
            solver.arrangement_after[i][move] = static_cast<std::uint16_t>(solver.number_of(after));
        }
        for (std::size_t i = 0; i < twist_count; ++i) {
            const Twists before = twists_of(i);
            Twists after{};
            for (std::size_t corner = 1; corner < corner_count; ++corner)
                after[carried[corner].corner] = static_cast<std::uint8_t>((before[corner] + carried[corner].twist) % 3);
            solver.twists_after[i][move] = static_cast<std::uint16_t>(twist_number(after));
        }
    }
}

void fill_distances(Solver& solver) {
    solver.distances.assign(solver.arrangements.size() * twist_count, unknown);
    solver.distances[0] = 0;
    std::vector<std::uint32_t> front{0}, next;
    for (std::uint8_t distance = 1; !front.empty(); ++distance) {
        next.clear();
        for (auto state : front)
            for (std::size_t move = 0; move < move_count; ++move) {
                const std::size_t after = solver.state_after(state, move);
                if (solver.distances[after] != unknown) continue;
                solver.distances[after] = distance;
                next.push_back(static_cast<std::uint32_t>(after));
            }
        std::swap(front, next);
    }
}

// Built on another thread or, if there is none, by whoever needs it first. It reads the geometry, which is created
// before, so that a program that ends early waits for the thread before it destroys the geometry.
const std::shared_future<Solver>& begin_solver() {
    geometry(2);
    static const std::shared_future<Solver> made = std::async([] {
        Solver solver;
        fill_moves(solver);
        fill_distances(solver);
        return solver;
    });
    return made;
}

void require_size_2(const Cube& cube) {
    if (cube.size != 2)
        qv_base::invariant_broken(fmt::format("the solver is that of the Cube 2×2×2, not of size {}", cube.size));
}

}  // namespace

void prepare_solver() { begin_solver(); }

std::optional<std::vector<Move>> solve(const Cube& cube, int longest) {
    require_size_2(cube);
    const Solver& s = begin_solver().get();
    std::size_t state = s.state_of(cube);
    if (s.distances[state] > longest) return std::nullopt;
    std::vector<Move> moves;
    while (s.distances[state] > 0) {
        std::size_t move = 0;
        while (s.distances[s.state_after(state, move)] > s.distances[state]) ++move;
        moves.push_back(solver_moves[move]);
        state = s.state_after(state, move);
    }
    return moves;
}

std::vector<Move> play_solver_moves(Cube& cube, std::span<const Move> moves, Stream& stream) {
    require_size_2(cube);
    std::vector<Move> played;
    for (Move move : moves) {
        const Face face = turned_faces[cube.orientations[0]][index(face_towards(move.axis, Side::pos))];
        const bool far = side_of(face) == Side::pos;
        Move real{move.direction, axis_of(face), far};
        if (!far) real = opposite(real);
        if (stream.coin()) real = {opposite(real).direction, real.axis, static_cast<std::uint8_t>(1 - real.layer)};
        turn(cube, real);
        played.push_back(real);
    }
    return played;
}

bool is_solved(const Cube& cube) {
    return std::ranges::all_of(cube.blocks(), [&](Orientation o) { return o == cube.orientations[0]; });
}

}  // namespace qv_cube

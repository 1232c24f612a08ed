#pragma once

#include <optional>
#include <span>
#include <vector>

#include "qv_cube/cube.hpp"
#include "qv_cube/stream.hpp"

// The Cube of size 2. It looks the same from all sides when solved, so its solver holds block 0 still: its moves turn
// only layers 1, as seen when block 0 is at home.
namespace qv_cube {

inline constexpr int longest_solution = 14;

// The shortest way to solve the Cube; among equals the first in the order of axis and direction, move by move. None
// when it takes more than `longest` turns. It needs a table of every state, which takes a moment to make.
std::optional<std::vector<Move>> solve(const Cube& cube, int longest = longest_solution);

// Starts building that table on another thread, so that nobody waits for it later.
void prepare_solver();

// Plays the solver's moves on a real Cube and returns the actual turns. Turning one layer, or the opposite layer the
// other way, comes to the same, so one of them is chosen at random.
std::vector<Move> play_solver_moves(Cube& cube, std::span<const Move> solver_moves, Stream& stream);

bool is_solved(const Cube& cube);  // all blocks have the same orientation

}  // namespace qv_cube

#include "qv_cube/scramble.hpp"

#include <algorithm>
#include <fmt/format.h>
#include <ranges>

#include "qv_base/invariant.hpp"
#include "qv_cube/geometry.hpp"
#include "qv_cube/solver.hpp"

namespace qv_cube {

bool LayerRun::allows(int size, Move move) const {
    if (move.layer >= size) return false;
    if (move.axis != axis) return true;
    if (directions[move.layer] != still) return false;
    for (std::uint8_t layer = 0; layer < size; ++layer)
        if (layer != move.layer && directions[layer] != move.direction) return true;
    return false;
}

void LayerRun::add(Move move) {
    if (move.axis != axis) *this = {.axis = move.axis};
    directions[move.layer] = move.direction;
}

std::vector<Move> allowed_moves(int size, const LayerRun& run) {
    std::vector<Move> allowed;
    std::ranges::copy_if(geometry(size).moves, std::back_inserter(allowed),
                         [&](Move move) { return run.allows(size, move); });
    return allowed;
}

std::vector<Move> random_moves(int size, std::uint64_t seed, int count) {
    Stream stream{seed};
    LayerRun run;
    std::vector<Move> moves;
    for (int i = 0; i < count; ++i) {
        const auto allowed = allowed_moves(size, run);
        moves.push_back(allowed[stream.below(allowed.size())]);
        run.add(moves.back());
    }
    return moves;
}

namespace {

// Turns only layers 1, so that block 0 stays at home. No turn undoes the one before.
std::vector<Move> random_solver_moves(Stream& stream, int length) {
    std::vector<Move> moves;
    for (int i = 0; i < length; ++i) {
        std::vector<Move> choice;
        for (Move move : geometry(2).moves)
            if (move.layer == 1 && (moves.empty() || move != opposite(moves.back()))) choice.push_back(move);
        moves.push_back(choice[stream.below(choice.size())]);
    }
    return moves;
}

}  // namespace

std::vector<Move> random_scramble(std::uint64_t seed, int length) {
    constexpr int longest = 8;
    if (length > longest)
        qv_base::invariant_broken(
            fmt::format("scramble length {} is not supported: the maximum is {} quarter turns", length, longest));
    if (length <= 0) return {};
    Stream stream{seed};
    while (true) {
        const auto moves = random_solver_moves(stream, length);
        Cube cube;
        for (Move move : moves) turn(cube, move);
        if (solve(cube, length - 1)) continue;
        cube = {};
        return play_solver_moves(cube, moves, stream);
    }
}

std::vector<Move> undo(const std::vector<Move>& moves) {
    std::vector<Move> back;
    for (Move move : moves | std::views::reverse) back.push_back(opposite(move));
    return back;
}

}  // namespace qv_cube

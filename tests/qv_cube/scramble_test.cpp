#include "qv_cube/scramble.hpp"

#include <functional>
#include <gtest/gtest.h>

#include "qv_base/invariant.hpp"
#include "qv_cube/solver.hpp"

namespace qv_cube {

namespace {

Cube turned(int size, const std::vector<Move>& moves) {
    Cube cube{.size = static_cast<std::uint8_t>(size)};
    for (Move move : moves) turn(cube, move);
    return cube;
}

}  // namespace

TEST(Stream, DrawsThePublishedValues) {
    Stream stream;
    EXPECT_EQ(stream.next(), 0xE220A8397B1DCDAFu);
    EXPECT_EQ(stream.state, 0x9E3779B97F4A7C15u);
    EXPECT_THROW(stream.below(0), qv_base::InvariantBroken);
}

TEST(Solver, UndoesAScrambleInAsManyTurnsAndNoFewer) {
    for (int length = 0; length <= 8; ++length)
        for (std::uint64_t seed = 0; seed < 50; ++seed) {
            Cube cube = turned(2, random_scramble(seed, length));
            ASSERT_FALSE(solve(cube, length - 1)) << length;
            const auto moves = solve(cube);
            ASSERT_TRUE(moves);
            ASSERT_EQ(moves->size(), static_cast<std::size_t>(length));
            Stream stream{seed};
            play_solver_moves(cube, *moves, stream);
            ASSERT_TRUE(is_solved(cube));
        }
    EXPECT_THROW(random_scramble(0, 9), qv_base::InvariantBroken);
    EXPECT_THROW(solve(Cube{.size = 3}), qv_base::InvariantBroken);
}

// The solver promises the first of the shortest solutions; a search that tries all of them in order must find the same.
TEST(Solver, TakesTheFirstOfTheShortestWays) {
    const std::function<bool(const Cube&, std::size_t, std::vector<Move>&)> search =
        [&](const Cube& cube, std::size_t left, std::vector<Move>& path) {
            if (left == 0) return is_solved(cube);
            for (Move move : geometry(2).moves) {
                if (move.layer != 1) continue;
                Cube next = cube;
                turn(next, move);
                path.push_back(move);
                if (search(next, left - 1, path)) return true;
                path.pop_back();
            }
            return false;
        };
    for (std::uint64_t seed = 0; seed < 20; ++seed) {
        Cube cube;  // turned by the layers 1 only, so that block 0 stays at home
        Stream stream{seed};
        for (int i = 0; i < 6; ++i) turn(cube, {stream.coin(), static_cast<Axis>(stream.below(3)), 1});
        const auto moves = solve(cube);
        std::vector<Move> path;
        ASSERT_TRUE(search(cube, moves->size(), path));
        EXPECT_EQ(*moves, path);
    }
}

TEST(Scramble, NeverWastesATurn) {
    for (int size = min_size; size <= max_size; ++size) {
        const auto moves = random_moves(size, 7, 2000);
        LayerRun run;
        for (Move move : moves) {
            ASSERT_TRUE(run.allows(size, move));
            run.add(move);
        }
        auto there_and_back = moves;
        std::ranges::copy(undo(moves), std::back_inserter(there_and_back));
        EXPECT_EQ(turned(size, there_and_back), turned(size, {}));
    }
    LayerRun run;
    run.add({0, 0, 0});
    run.add({0, 0, 1});
    EXPECT_FALSE(run.allows(3, {0, 0, 2}));  // would turn the whole Cube
    EXPECT_TRUE(run.allows(3, {1, 0, 2}));
    EXPECT_FALSE(run.allows(3, {1, 0, 1}));
    EXPECT_TRUE(run.allows(3, {0, 1, 2}));
}

}  // namespace qv_cube

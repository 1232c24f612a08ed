#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "qv_cube/move.hpp"
#include "qv_cube/stream.hpp"

namespace qv_cube {

// The turns on one axis since a turn on another. Within such a run no layer turns twice, and the layers never all turn
// the same way: either would undo a turn or turn the Cube as a whole.
struct LayerRun {
    static constexpr std::uint8_t still = 2;

    Axis axis = 3;  // none yet
    std::array<std::uint8_t, max_size> directions = all_still();

    bool allows(int size, Move move) const;
    void add(Move move);

  private:
    static constexpr std::array<std::uint8_t, max_size> all_still() {
        std::array<std::uint8_t, max_size> directions{};
        directions.fill(still);
        return directions;
    }
};

std::vector<Move> allowed_moves(int size, const LayerRun& run);

// For any Cube: `count` random turns.
std::vector<Move> random_moves(int size, std::uint64_t seed, int count);

// For the Cube of size 2: turns that take exactly as many turns to undo, 8 at most.
std::vector<Move> random_scramble(std::uint64_t seed, int length);

// The turns that undo a scramble.
std::vector<Move> undo(const std::vector<Move>& moves);

}  // namespace qv_cube

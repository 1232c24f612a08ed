#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "qv_cube/orientation.hpp"
#include "qv_cube/shape.hpp"

namespace qv_cube {

// A quarter turn of one layer.
struct Move {
    std::uint8_t direction = 0;  // 0 turns right-handed about the positive axis, 1 the other way
    Axis axis = 0;
    std::uint8_t layer = 0;

    friend constexpr bool operator==(Move, Move) = default;
};

constexpr Move opposite(Move move) {
    move.direction ^= 1;
    return move;
}

// What the turn does to every block of the layer.
constexpr Orientation quarter_turn(Move move) {
    constexpr Orientation turns[3][2] = {{5, 6}, {22, 20}, {8, 9}};
    return turns[move.axis][move.direction];
}

// Bit 0 the direction, bit 1 the lowest bit of the layer, bits 2 and 3 the axis, bits 4 to 7 the rest of the layer.
constexpr std::uint8_t to_byte(Move move) {
    return static_cast<std::uint8_t>(move.direction | (move.layer & 1) << 1 | move.axis << 2 | (move.layer >> 1) << 4);
}
// None for a byte that names no axis or a layer of 10 or more. The caller has to check that the Cube has that layer.
std::optional<Move> move_from_byte(std::uint8_t byte);

// "R'" on the Cube of size 2, "X0+" on the others.
std::string move_name(int size, Move move);

}  // namespace qv_cube

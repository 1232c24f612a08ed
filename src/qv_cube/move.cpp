#include "qv_cube/move.hpp"

#include <fmt/format.h>

#include "qv_base/invariant.hpp"

namespace qv_cube {

std::optional<Move> move_from_byte(std::uint8_t byte) {
    const int axis = byte >> 2 & 3;
    if (byte >= 80 || axis == 3) return std::nullopt;
    return Move{static_cast<std::uint8_t>(byte & 1), static_cast<Axis>(axis),
                static_cast<std::uint8_t>((byte >> 4) << 1 | (byte >> 1 & 1))};
}

std::string move_name(int size, Move move) {
    if (size != 2) return fmt::format("{}{}{}", "XYZ"[move.axis], move.layer, move.direction == 0 ? '+' : '-');
    constexpr const char* names[3][2][2] = {
        {{"L", "L'"}, {"R'", "R"}}, {{"D", "D'"}, {"U'", "U"}}, {{"B", "B'"}, {"F'", "F"}}};
    qv_base::invariant(move.layer < 2, "not a move of the Cube 2×2×2");
    return names[move.axis][move.layer][move.direction];
}

}  // namespace qv_cube

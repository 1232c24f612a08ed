#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "qv_base/id.hpp"

// The words for what a Cube of N * N * N cells is made of. Its outside cells are blocks; every outward face of a block
// carries one room. Layers turn: blocks and their rooms move over the surface, places stay.
namespace qv_cube {

inline constexpr int min_size = 2;
inline constexpr int max_size = 10;
inline constexpr std::size_t max_blocks = 488;
inline constexpr std::size_t max_rooms = 600;

constexpr int room_count(int size) { return 6 * size * size; }
constexpr int block_count(int size) { return size * size * size - (size - 2) * (size - 2) * (size - 2); }

using Room = qv_base::Id<struct NumberedRoom, std::uint16_t>;    // it keeps its number wherever its block goes
using Block = qv_base::Id<struct NumberedBlock, std::uint16_t>;  // so does a block
using Place = qv_base::Id<struct NumberedPlace, std::uint16_t>;  // on the surface: (face * N + row) * N + column

inline constexpr Room no_room = 0xFFFF;
inline constexpr Block no_block = 0xFFFF;

using Axis = std::uint8_t;  // 0 is x, 1 is y, 2 is z

enum class Side : std::uint8_t { neg, pos };
constexpr Side other(Side side) { return side == Side::neg ? Side::pos : Side::neg; }
constexpr int sign(Side side) { return side == Side::neg ? -1 : 1; }

enum class Face : std::uint8_t { x_neg, x_pos, y_neg, y_pos, z_neg, z_pos };
inline constexpr std::array all_faces{Face::x_neg, Face::x_pos, Face::y_neg, Face::y_pos, Face::z_neg, Face::z_pos};
constexpr std::size_t index(Face face) { return static_cast<std::size_t>(face); }
constexpr Axis axis_of(Face face) { return static_cast<Axis>(index(face) / 2); }
constexpr Side side_of(Face face) { return static_cast<Side>(index(face) % 2); }
constexpr Face face_towards(Axis axis, Side side) { return static_cast<Face>(2 * axis + static_cast<int>(side)); }

// Two places meet on one face (a seam) or over an edge of the Cube (a ridge).
enum class Border : std::uint8_t { ridge, seam };

struct Cell {
    std::uint8_t x = 0, y = 0, z = 0;

    constexpr std::uint8_t& operator[](std::size_t axis) { return axis == 0 ? x : axis == 1 ? y : z; }
    constexpr std::uint8_t operator[](std::size_t axis) const { return axis == 0 ? x : axis == 1 ? y : z; }
    friend constexpr bool operator==(Cell, Cell) = default;
};

// A face with normal axis a counts its rows along axis a + 1 and its columns along axis a + 2, after z comes x again.
constexpr Axis row_axis(Face face) { return static_cast<Axis>((axis_of(face) + 1) % 3); }
constexpr Axis column_axis(Face face) { return static_cast<Axis>((axis_of(face) + 2) % 3); }

constexpr bool on_face(int size, Face face, Cell cell) {
    return cell[axis_of(face)] == (side_of(face) == Side::neg ? 0 : size - 1);
}
constexpr Place place_at(int size, Face face, Cell cell) {
    const int face_number = static_cast<int>(face);
    return Place((face_number * size + cell[row_axis(face)]) * size + cell[column_axis(face)]);
}

}  // namespace qv_cube

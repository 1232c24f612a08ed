#pragma once

#include <array>
#include <cstdint>
#include <cstring>
#include <optional>
#include <span>

#include "qv_base/bits.hpp"
#include "qv_cube/geometry.hpp"
#include "qv_cube/move.hpp"
#include "qv_cube/shape.hpp"

namespace qv_cube {

using RoomSet = qv_base::BitSet<640, Room>;

// The orientation of every block of a Cube. Cube{.size = 4} is a solved one.
struct Cube {
    std::uint8_t size = min_size;
    std::array<Orientation, max_blocks> orientations{};  // by block; 0 past the last one

    std::span<const Orientation> blocks() const {
        return std::span(orientations).first(static_cast<std::size_t>(block_count(size)));
    }
    friend bool operator==(const Cube& a, const Cube& b) {
        return a.size == b.size && std::memcmp(a.orientations.data(), b.orientations.data(), a.blocks().size()) == 0;
    }
};

// None unless there is one orientation for every block and no two blocks share a cell.
std::optional<Cube> cube_from_orientations(int size, std::span<const Orientation> orientations);

void turn(Cube& cube, Move move);

Cell cell_of(const Cube& cube, Block block);
std::optional<Block> block_at(const Cube& cube, Cell cell);  // none for a cell inside or outside the Cube

Block block_of(int size, Room room);
Face face_of(const Cube& cube, Room room);
Place place_of(const Cube& cube, Room room);

Room room_on_face(const Cube& cube, Block block, Face face);          // the block has to touch the face
std::optional<Room> room_at(const Cube& cube, Face face, Cell cell);  // none when the cell is not on the face
Room room_at(const Cube& cube, Place place);

// What lies across a border of a room.
struct Neighbour {
    Room room = 0;
    Axis axis = 0;  // the border is crossed along this axis …
    Side side{};    // … towards this side
    Border border{};

    friend bool operator==(const Neighbour&, const Neighbour&) = default;
};

// Borders 0 to 3 of a room, in the order that walls and gates are numbered by: ridges first, then seams.
using Neighbours = std::array<Neighbour, 4>;
Neighbours neighbours(const Cube& cube, Room room);

RoomSet rooms_on_face(const Cube& cube, Face face);

// The rooms of a face as a picture of N rows. The lower of the face's two axes runs along a row; on the x and z faces
// this is not the order of the places.
struct FaceGrid {
    std::array<Room, max_size * max_size> cells{};
    std::size_t count = 0;

    std::span<const Room> rooms() const { return std::span(cells).first(count); }
};
FaceGrid face_grid(const Cube& cube, Face face);

}  // namespace qv_cube

#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "qv_cube/move.hpp"
#include "qv_cube/orientation.hpp"
#include "qv_cube/shape.hpp"

namespace qv_cube {

// How a place meets one of its four neighbours.
struct Link {
    Face face{};  // of the neighbour
    Cell cell;    // of the neighbour
    Place place = 0;
    Border border{};
    Axis axis = 0;  // the border is crossed along this axis …
    Side side{};    // … towards this side
};

enum class BlockKind : std::uint8_t { corner, edge, centre };  // a block with three, two or one rooms

// What all Cubes of one size have in common. The numbering of blocks, rooms, places and borders is part of every saved
// match.
struct Geometry {
    std::uint8_t size = 0;

    // By block.
    std::vector<Cell> home_cells;
    std::vector<BlockKind> block_kinds;
    std::vector<std::array<Room, 3>> block_rooms;                   // by axis of the home face, or no_room
    std::vector<std::array<Cell, orientation_count>> turned_cells;  // where it is in each orientation

    std::vector<Block> cell_blocks;  // by x + N y + N² z, no_block inside the Cube

    // By room.
    std::vector<Block> room_blocks;
    std::vector<Face> home_faces;
    std::vector<std::array<Place, orientation_count>> room_places;  // where it is in each orientation of its block

    // By place.
    std::vector<Face> place_faces;
    std::vector<Cell> place_cells;
    std::vector<std::array<Link, 4>> place_links;  // ridges first; each by axis, neg before pos

    std::vector<Move> moves;  // by axis, layer, direction

    // The block that is at home in a cell, or no_block.
    Block home_block(Cell cell) const {
        return cell_blocks[static_cast<std::size_t>(cell.x + size * (cell.y + size * cell.z))];
    }
};

// Built once, then shared by all threads.
const Geometry& geometry(int size);

}  // namespace qv_cube

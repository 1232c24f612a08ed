#include "qv_cube/cube.hpp"

#include <algorithm>
#include <bitset>
#include <fmt/format.h>

#include "qv_base/invariant.hpp"

namespace qv_cube {

using qv_base::invariant;
using qv_base::invariant_broken;

namespace {

// Which block and which room is where on one Cube.
struct Occupants {
    Cube cube{.size = 0};
    std::array<Block, max_blocks> blocks{};  // by the block whose home the cell is
    std::array<Room, max_rooms> rooms{};     // by place
};

// There are thousands of queries between two turns, so each thread caches the answers for its last Cube.
const Occupants& occupants(const Cube& cube) {
    constinit thread_local Occupants last;
    if (last.cube == cube) return last;
    last.cube = cube;
    const Geometry& g = geometry(cube.size);
    std::fill_n(last.blocks.begin(), g.home_cells.size(), no_block);
    for (std::size_t block = 0; block < g.home_cells.size(); ++block)
        last.blocks[g.home_block(g.turned_cells[block][cube.orientations[block]])] = Block(block);
    for (std::size_t room = 0; room < g.room_blocks.size(); ++room)
        last.rooms[g.room_places[room][cube.orientations[g.room_blocks[room]]]] = Room(room);
    return last;
}

bool is_on(const Cube& cube, Cell cell) { return std::max(std::max(cell.x, cell.y), cell.z) < cube.size; }

}  // namespace

std::optional<Cube> cube_from_orientations(int size, std::span<const Orientation> orientations) {
    const Geometry& g = geometry(size);
    if (orientations.size() != g.home_cells.size()) return std::nullopt;
    std::bitset<max_blocks> taken;
    for (std::size_t block = 0; block < orientations.size(); ++block) {
        if (orientations[block] >= orientation_count) return std::nullopt;
        const Block cell = g.home_block(g.turned_cells[block][orientations[block]]);
        if (taken[cell]) return std::nullopt;
        taken.set(cell);
    }
    Cube cube{.size = g.size};
    std::ranges::copy(orientations, cube.orientations.begin());
    return cube;
}

void turn(Cube& cube, Move move) {
    if (move.layer >= cube.size)
        invariant_broken(fmt::format("layer {} does not exist on a Cube of size {}", move.layer, cube.size));
    const Geometry& g = geometry(cube.size);
    const auto& turned = compositions[quarter_turn(move)];
    for (std::size_t block = 0; block < g.home_cells.size(); ++block) {
        Orientation& orientation = cube.orientations[block];
        if (g.turned_cells[block][orientation][move.axis] == move.layer) orientation = turned[orientation];
    }
}

Cell cell_of(const Cube& cube, Block block) {
    invariant(block < block_count(cube.size), "a block is one of its Cube");
    return geometry(cube.size).turned_cells[block][cube.orientations[block]];
}

std::optional<Block> block_at(const Cube& cube, Cell cell) {
    if (!is_on(cube, cell)) return std::nullopt;
    const Block home = geometry(cube.size).home_block(cell);
    if (home == no_block) return std::nullopt;
    const Block block = occupants(cube).blocks[home];
    return block == no_block ? std::nullopt : std::optional(block);
}

Block block_of(int size, Room room) {
    const auto& blocks = geometry(size).room_blocks;
    if (room >= blocks.size()) invariant_broken(fmt::format("room number must be below {}", blocks.size()));
    return blocks[room];
}

Face face_of(const Cube& cube, Room room) { return geometry(cube.size).place_faces[place_of(cube, room)]; }

Place place_of(const Cube& cube, Room room) {
    const Block block = block_of(cube.size, room);
    return geometry(cube.size).room_places[room][cube.orientations[block]];
}

Room room_on_face(const Cube& cube, Block block, Face face) {
    const Face home = turned_faces[inverses[cube.orientations[block]]][index(face)];
    const Room room = geometry(cube.size).block_rooms[block][axis_of(home)];
    invariant(room != no_room, "the block has no room on that face");
    return room;
}

std::optional<Room> room_at(const Cube& cube, Face face, Cell cell) {
    if (!is_on(cube, cell) || !on_face(cube.size, face, cell)) return std::nullopt;
    return occupants(cube).rooms[place_at(cube.size, face, cell)];
}

Room room_at(const Cube& cube, Place place) {
    invariant(place < room_count(cube.size), "place number out of range");
    return occupants(cube).rooms[place];
}

Neighbours neighbours(const Cube& cube, Room room) {
    const auto& links = geometry(cube.size).place_links[place_of(cube, room)];
    Neighbours all;
    for (std::size_t i = 0; i < 4; ++i)
        all[i] = {room_at(cube, links[i].place), links[i].axis, links[i].side, links[i].border};
    return all;
}

RoomSet rooms_on_face(const Cube& cube, Face face) {
    RoomSet rooms;
    for (Room room = 0; room < room_count(cube.size); ++room)
        if (face_of(cube, room) == face) rooms.add(room);
    return rooms;
}

FaceGrid face_grid(const Cube& cube, Face face) {
    const Axis along_row = std::min(row_axis(face), column_axis(face));
    const Axis down = std::max(row_axis(face), column_axis(face));
    FaceGrid grid{.count = static_cast<std::size_t>(cube.size * cube.size)};
    for (Room room : rooms_on_face(cube, face)) {
        const Cell cell = cell_of(cube, block_of(cube.size, room));
        grid.cells[static_cast<std::size_t>(cell[down] * cube.size + cell[along_row])] = room;
    }
    return grid;
}

}  // namespace qv_cube

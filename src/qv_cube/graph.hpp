#pragma once

#include <array>
#include <cstdint>

#include "qv_cube/cube.hpp"

namespace qv_cube {

// Which room is where, taken from a Cube: everything here is a table read. Make a new one after every turn.
struct RoomGraph {
    std::uint8_t size = 0;
    std::array<Room, max_rooms> rooms{};    // by place
    std::array<Place, max_rooms> places{};  // by room

    friend bool operator==(const RoomGraph&, const RoomGraph&) = default;
};
RoomGraph room_graph(const Cube& cube);

Face face_of(const RoomGraph& graph, Room room);
Neighbours neighbours(const RoomGraph& graph, Room room);  // as those of the Cube
RoomSet neighbour_set(const RoomGraph& graph, Room room);

// The room, its neighbours and the rooms that touch it with a corner only, over the edges of the Cube too.
RoomSet around(const RoomGraph& graph, Room room);

// The rooms that so many steps to rooms around lead to, with those one starts from.
RoomSet rooms_within(const RoomGraph& graph, const RoomSet& from, int steps);

}  // namespace qv_cube

#pragma once

#include <array>
#include <cstdint>

#include "qv_cube/cube.hpp"

namespace qv_cube {

// A snapshot of which room is where on a Cube, so that every query is a table lookup. Make a new one after every turn.
struct RoomGraph {
    std::uint8_t size = 0;
    std::array<Room, max_rooms> rooms{};    // by place
    std::array<Place, max_rooms> places{};  // by room

    friend bool operator==(const RoomGraph&, const RoomGraph&) = default;
};
RoomGraph room_graph(const Cube& cube);

Face face_of(const RoomGraph& graph, Room room);
Neighbours neighbours(const RoomGraph& graph, Room room);  // the same as for the Cube
RoomSet neighbour_set(const RoomGraph& graph, Room room);

// The room, its neighbours and the rooms that touch it only at a corner, also over the edges of the Cube.
RoomSet around(const RoomGraph& graph, Room room);

// The rooms at most `steps` steps from `from`, and `from` itself. A step leads to any room around.
RoomSet rooms_within(const RoomGraph& graph, const RoomSet& from, int steps);

}  // namespace qv_cube

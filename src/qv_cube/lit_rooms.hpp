#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "qv_cube/cube.hpp"
#include "qv_cube/stream.hpp"

// What both ways of planning the darkness need to know of a Cube.
namespace qv_cube {

struct RoomTable {
    std::array<Face, max_rooms> faces{};
    std::array<std::array<Room, 4>, max_rooms> neighbours{};
};
RoomTable room_table(const Cube& cube);

RoomSet all_rooms(int size);

// The lit rooms that can be reached from a room over lit ones.
RoomSet reached(const RoomTable& table, const RoomSet& lit, Room from);

inline constexpr std::uint32_t unreached = 0xFFFFFFFF;
using Distances = std::array<std::uint32_t, max_rooms>;
Distances distances(const RoomTable& table, const RoomSet& lit, const RoomSet& from);

// The lit rooms of which any one can go dark while the others stay connected to the final room.
RoomSet removable(const RoomTable& table, const RoomSet& lit, Room final_room);

// A random room, not one at a corner of the Cube.
Room random_final_room(int size, Stream& stream);

using Keys = std::array<std::uint64_t, max_rooms>;
Keys random_keys(int size, Stream& stream);

// Darkens a Cube that no longer turns: nothing in the first `turns` steps, then up to one room per face and step, in
// the order of the candidates, as long as the lit rooms stay connected.
std::vector<std::vector<Room>> darken_solved(const RoomTable& table, int size, std::size_t turns,
                                             const std::vector<Room>& candidates, Room final_room);

}  // namespace qv_cube

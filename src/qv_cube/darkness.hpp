#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "qv_cube/cube.hpp"

// The order in which the rooms of a Cube of size 3 or more go dark while its scramble is undone, until a single room is
// lit. All of it follows from a seed.
namespace qv_cube {

struct Darkness {
    std::vector<Move> scramble{};
    std::vector<Move> undo{};                // the turn before each step; later steps run on the solved Cube
    std::vector<std::vector<Room>> steps{};  // the rooms that go dark, some steps have none
    Room final_room = 0;
    bool fallback = false;      // no search succeeded: all rooms go dark after the Cube is solved
    std::uint32_t attempt = 0;  // the successful one, from 1
    std::uint32_t nodes = 0;    // tried in all attempts
};

// Takes a random scramble, then searches for rooms to darken: one per face and step, so that the lit rooms stay
// connected.
struct SearchLimits {
    std::uint32_t nodes = 2000;  // rooms tried in one attempt
    std::uint32_t attempts = 32;
    bool look_ahead = true;  // the lit rooms are also connected after the next turn
};
Darkness search_darkness(int size, int scramble_length, std::uint64_t seed, const SearchLimits& limits = {});

// Searches backwards from the solved Cube and its final room: each turn of the scramble lights a group of rooms.
struct GatherLimits {
    std::optional<int> seed_rooms{};  // on each face; also how many last steps may light them; default: size - 1
    std::size_t rooms_a_step = 8;
    std::uint32_t nodes = 4000;  // turns tried in one attempt
    std::uint32_t attempts = 16;
    bool search_turns = true;    // else the scramble is random
    bool nearest_first = false;  // else rooms with many lit neighbours come first
};
Darkness gather_darkness(int size, int scramble_length, std::uint64_t seed, const GatherLimits& limits = {});

// The darkness of a match: size² turns, by gather_darkness on the Cube of size 4 and by search_darkness on the others.
Darkness match_darkness(int size, std::uint64_t seed);

}  // namespace qv_cube

#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "qv_cube/shape.hpp"
#include "qv_sim/arena/arena.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/nav/grid.hpp"

// Every room of a match, furnished from the templates of its biome. The same seed gives the same rooms everywhere, and
// a room does not depend on the others.
namespace qv_sim::worldgen {

struct Room {
    arena::Layout layout;
    std::shared_ptr<const nav::Grid> grid;
    int attempts = 1;          // how many attempts it took
    std::string_view refused;  // what was wrong with the first one
};

// Which variant of its biome each room is built from. The variants are shared out evenly among the corner rooms of a
// biome, its edge rooms and its centre rooms.
std::vector<std::uint8_t> layout_table(int size, const config::Config& config, std::span<const config::Biome> biomes,
                                       std::uint64_t seed);

Room generate_room(int size, const config::Config& config, qv_cube::Room room, config::Biome biome,
                   std::uint8_t variant, std::uint64_t seed);

// A room with just these pieces, for the tutorial and the training.
Room furnish_room(int size, const config::Config& config, qv_cube::Room room, config::Biome biome,
                  std::vector<arena::Piece> pieces);

// The same room without what stands in it. Its zones stay.
Room cleared_room(int size, const config::Config& config, qv_cube::Room room, const Room& full);

// The whole Cube, by room; built on all cores.
std::vector<Room> generate_rooms(int size, const config::Config& config, std::span<const config::Biome> biomes,
                                 std::uint64_t seed);

std::shared_ptr<const arena::Arena> make_arena(int size, const config::Config& config, std::vector<Room> rooms);

}  // namespace qv_sim::worldgen

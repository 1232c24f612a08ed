#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "qv_cube/cube.hpp"
#include "qv_cube/move.hpp"
#include "qv_sim/config/config.hpp"

// What is asked of the rooms of a Cube without looking into them.
namespace qv_sim::map {

using config::Biome;

using FaceBiomes = std::array<Biome, 6>;  // by qv_cube::Face

// The six biomes that have a face, shuffled by the seed. A race that is picked and has no face takes over the last face
// whose own race is not; the order of the picks does not matter, and more than six are too many.
FaceBiomes drawn_faces(const config::RacesConfig& config, std::span<const config::Race> picked, std::uint64_t seed);

// Every room gets the biome of the face that it is at home on.
std::vector<Biome> room_biomes(int size, const FaceBiomes& faces);

// The rooms that so many steps lead to, now and, if a layer turns, after that.
qv_cube::RoomSet rooms_in_reach(const qv_cube::Cube& cube, const qv_cube::RoomSet& from, int steps,
                                std::optional<qv_cube::Move> turning);

bool dark_beside_lit(const qv_cube::Cube& cube, const qv_cube::RoomSet& lit, qv_cube::Room room);

}  // namespace qv_sim::map

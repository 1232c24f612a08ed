#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "qv_cube/cube.hpp"
#include "qv_cube/move.hpp"
#include "qv_sim/config/config.hpp"

// Queries about the rooms of a Cube that don't depend on what is in them.
namespace qv_sim::map {

using config::Biome;

using FaceBiomes = std::array<Biome, 6>;  // by qv_cube::Face

// The six biomes that have a face, shuffled by the seed. A picked race without a face takes over the last face whose
// own race isn't picked. Only the first six races count; their order does not matter.
FaceBiomes random_faces(const config::RacesConfig& config, std::span<const config::Race> picked, std::uint64_t seed);

// Every room gets the biome of the face that it is at home on.
std::vector<Biome> room_biomes(int size, const FaceBiomes& faces);

// The rooms within this many steps, now and, if a layer is turning, after its turn.
qv_cube::RoomSet rooms_in_reach(const qv_cube::Cube& cube, const qv_cube::RoomSet& from, int steps,
                                std::optional<qv_cube::Move> turning);

bool dark_beside_lit(const qv_cube::Cube& cube, const qv_cube::RoomSet& lit, qv_cube::Room room);

}  // namespace qv_sim::map

#pragma once

#include <memory>
#include <vector>

#include "qv_sim/config/loader.hpp"
#include "qv_sim/worldgen/rooms.hpp"

namespace qv_sim::worldgen {

// Rooms as in a match, of every biome in turn.
inline std::shared_ptr<const arena::Arena> furnished_arena(int size, std::uint64_t seed) {
    const auto config = config::shared();
    std::vector<config::Biome> biomes;
    for (int room = 0; room < qv_cube::room_count(size); ++room)
        biomes.push_back(static_cast<config::Biome>(room % static_cast<int>(config::biome_count)));
    return make_arena(size, *config, generate_rooms(size, *config, biomes, seed));
}

}  // namespace qv_sim::worldgen

#pragma once

#include <span>
#include <vector>

#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/setup.hpp"
#include "qv_sim/worldgen/rooms.hpp"

namespace qv_sim::mode {

// The rooms of a match. Most game modes play in generated ones; the training and the tutorial name their own.
std::vector<worldgen::Room> make_rooms(const MatchSetup& setup, std::span<const config::Biome> biomes);

// The rooms where a race is at home, in ascending order.
std::vector<Room> home_rooms(const config::Config& config, std::span<const config::Biome> biomes, config::Race race);
std::vector<Room> home_rooms(const Sim& sim, config::Race race);

// A reactor's core is one of the pieces of its room. In rooms furnished by hand, walls and crates don't radiate.
void remove_core(Sim& sim, Room room);

}  // namespace qv_sim::mode

#pragma once

#include <span>
#include <vector>

#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/setup.hpp"
#include "qv_sim/worldgen/rooms.hpp"

namespace qv_sim::mode {

// The rooms of a match. Most game modes play in generated ones; the training and the tutorial furnish their own.
std::vector<worldgen::Room> make_rooms(const MatchSetup& setup, std::span<const config::Biome> biomes);

// The rooms where a race is at home, in ascending order.
std::vector<Room> home_rooms(const config::Config& config, std::span<const config::Biome> biomes, config::Race race);
std::vector<Room> home_rooms(const Sim& sim, config::Race race);

// For Reactor rooms furnished by hand: without this, one of their walls or crates would be the radiating core.
void remove_core(Sim& sim, Room room);

}  // namespace qv_sim::mode

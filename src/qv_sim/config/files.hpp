#pragma once

#include <array>
#include <string_view>

#include "qv_sim/config/kinds.hpp"

// The files of a configuration, relative to its folder.
namespace qv_sim::config {

inline constexpr std::string_view match_file = "match.ron";
inline constexpr std::string_view arena_file = "arena.ron";
inline constexpr std::string_view fighter_file = "fighter.ron";
inline constexpr std::string_view weapons_file = "weapons.ron";
inline constexpr std::string_view biomes_file = "biomes.ron";
inline constexpr std::string_view races_file = "races.ron";
inline constexpr std::string_view perception_file = "perception.ron";
inline constexpr std::string_view modes_file = "modes.ron";
inline constexpr std::string_view guardian_file = "guardian.ron";
inline constexpr std::string_view tutorial_file = "tutorial.ron";

// In the order in which they are read.
inline constexpr std::array document_files{match_file, arena_file,      fighter_file, weapons_file,  biomes_file,
                                           races_file, perception_file, modes_file,   guardian_file, tutorial_file};

// By Biome.
inline constexpr auto layout_files = std::to_array<std::string_view>(
    {"layouts/forest.ron", "layouts/lagoon.ron", "layouts/forge.ron", "layouts/crystal_canyon.ron",
     "layouts/mycelium.ron", "layouts/regolith.ron", "layouts/garden.ron", "layouts/quantum_field.ron",
     "layouts/server_room.ron", "layouts/reactor.ron", "layouts/abode.ron", "layouts/labyrinth.ron"});
static_assert(layout_files.size() == biome_count);

}  // namespace qv_sim::config

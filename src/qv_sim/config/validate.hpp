#pragma once

#include <optional>

#include "qv_sim/config/checks.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/tutorial.hpp"

// What a configuration must keep before a match may use it. The order is fixed, so a broken configuration always tells
// the same fault.
namespace qv_sim::config {

// Every document by itself, in the order of this list, and at last the rules between documents.
std::optional<ConfigError> validate(const Config& config);

bool check(const FlowConfig& flow, Rules& rules);
bool check(const ArenaConfig& arena, Rules& rules);
bool check(const FighterConfig& fighter, Rules& rules);
bool check(const WeaponsConfig& weapons, Rules& rules);
bool check(const BiomesConfig& biomes, Rules& rules);
bool check(const RacesConfig& races, Rules& rules);
bool check(const PerceptionConfig& perception, Rules& rules);
bool check(const ModesConfig& modes, Rules& rules);
bool check(const CourseConfig& course, const ArenaConfig& arena, Rules& rules);
bool check(const GuardianConfig& guardian, Rules& rules);
bool check_between_documents(const Config& config, Rules& rules);

// The layouts of one biome, after Rules::of named their file.
bool check(const BiomeTemplates& templates, Biome biome, std::uint32_t layout_variants, float room_flat_size,
           Rules& rules);

}  // namespace qv_sim::config

#pragma once

#include <optional>

#include "qv_sim/config/checks.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/tutorial.hpp"

// The checks that a configuration must pass before a match may use it. Their order is fixed, so a broken configuration
// always reports the same error.
namespace qv_sim::config {

// Checks each document by itself, in the order of this list, then the rules between documents.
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

// The layouts of one biome. Name their file with Rules::of first.
bool check(const BiomeTemplates& templates, Biome biome, std::uint32_t layout_variants, float room_flat_size,
           Rules& rules);

}  // namespace qv_sim::config

#pragma once

#include <array>

#include "qv_sim/config/kinds.hpp"

namespace qv_sim::config {

struct FlowConfig;
struct ArenaConfig;
struct FighterConfig;
struct WeaponsConfig;
struct BiomesConfig;
struct RacesConfig;
struct PerceptionConfig;
struct BiomeTemplates;
struct ModesConfig;
struct GuardianConfig;

// Every rule and number of a match, by document. Include only the documents that you read: then a new field in another
// one doesn't rebuild your code. `Documents` owns what this refers to.
// The course of the tutorial is `modes.tutorial.course`.
struct Config {
    const FlowConfig& flow;
    const ArenaConfig& arena;
    const FighterConfig& fighter;
    const WeaponsConfig& weapons;
    const BiomesConfig& biomes;
    const RacesConfig& races;
    const PerceptionConfig& perception;
    const std::array<BiomeTemplates, biome_count>& templates;  // by Biome
    const ModesConfig& modes;
    const GuardianConfig& guardian;
};

}  // namespace qv_sim::config

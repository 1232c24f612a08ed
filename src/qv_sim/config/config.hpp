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

// Every rule and number of a match, a document each. Include the documents that you read: who reads others isn't built
// anew when one of them gets another field. `Documents` holds what this refers to.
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

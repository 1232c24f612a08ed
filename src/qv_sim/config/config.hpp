#pragma once

#include <array>

#include "qv_sim/config/arena.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/flow.hpp"
#include "qv_sim/config/guardian.hpp"
#include "qv_sim/config/kinds.hpp"
#include "qv_sim/config/layouts.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/perception.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/config/weapons.hpp"

namespace qv_sim::config {

// Every rule and number of a match. Built once, checked as a whole, never changed.
struct Config {
    FlowConfig flow;
    ArenaConfig arena;
    FighterConfig fighter;
    WeaponsConfig weapons;
    BiomesConfig biomes;
    RacesConfig races;
    PerceptionConfig perception;
    std::array<BiomeTemplates, biome_count> templates;  // by biome
    ModesConfig modes;
    GuardianConfig guardian;
};

}  // namespace qv_sim::config

#pragma once

#include <array>

#include "qv_sim/config/arena.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/flow.hpp"
#include "qv_sim/config/guardian.hpp"
#include "qv_sim/config/layouts.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/perception.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/config/weapons.hpp"

namespace qv_sim::config {

// Every rule and number of a match. Built once, checked as a whole, never changed.
// The course of the tutorial is `modes.tutorial.course`.
struct Config {
    FlowConfig flow;
    ArenaConfig arena;
    FighterConfig fighter;
    WeaponsConfig weapons;
    BiomesConfig biomes;
    RacesConfig races;
    PerceptionConfig perception;
    std::array<BiomeTemplates, biome_count> templates;  // by Biome
    ModesConfig modes;
    GuardianConfig guardian;

    bool operator==(const Config&) const = default;
};

}  // namespace qv_sim::config

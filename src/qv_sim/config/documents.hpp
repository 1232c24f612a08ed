#pragma once

#include <array>
#include <memory>

#include "qv_sim/config/arena.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/config.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/flow.hpp"
#include "qv_sim/config/guardian.hpp"
#include "qv_sim/config/layouts.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/perception.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/config/weapons.hpp"

namespace qv_sim::config {

// The documents of a configuration as they were read, for code that reads, checks or changes all of them.
struct Documents {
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

    operator Config() const {  // valid for as long as these documents live
        return {flow, arena, fighter, weapons, biomes, races, perception, templates, modes, guardian};
    }
    bool operator==(const Documents&) const = default;
};

// Makes the documents immutable, so that they can be shared.
std::shared_ptr<const Config> share(Documents documents);

}  // namespace qv_sim::config

#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "qv_sim/config/spans.hpp"
#include "qv_sim/config/units.hpp"

// biomes.ron: what each biome does to those who fight in it. The document explains every number.
// Distances are metres, angles degrees, damage HP (a second, where it lasts), times ticks.
namespace qv_sim::config {

enum class LayoutSource : std::uint8_t { Generated, Plain };

struct TallGrass {
    float grass_sight_range = 0;
    Ticks conceal_time;
    Ticks linger_time;
    float calm_regen_factor = 0;

    bool operator==(const TallGrass&) const = default;
};

struct ShallowWater {
    float speed_factor = 0;
    float dive_sight_range = 0;
    Ticks dive_time;
    Regen water_regen;

    bool operator==(const ShallowWater&) const = default;
};

struct LavaCracks {
    std::uint32_t damage = 0;
    Ticks heat_time;
    float heat_factor = 0;
    Ticks forge_interval;
    std::uint32_t forge_magazines = 0;

    bool operator==(const LavaCracks&) const = default;
};

struct Ricochet {
    std::uint32_t bounces = 0;
    float damage_factor = 0;
    float skin_factor = 0;
    Ticks skin_cooldown;

    bool operator==(const Ricochet&) const = default;
};

struct Spores {
    Ticks hallucination_duration;
    std::uint32_t mirages = 0;
    float bot_aim_error_factor = 0;

    bool operator==(const Spores&) const = default;
};

struct LowGravity {
    float gravity_factor = 0;
    Ticks phase_cooldown;

    bool operator==(const LowGravity&) const = default;
};

struct LiveTracks {
    Ticks warning;
    Ticks live;
    Ticks off;
    std::uint32_t damage = 0;
    float charge_factor = 0;
    Span track_share;

    bool operator==(const LiveTracks&) const = default;
};

struct RadiationRing {
    float range = 0;
    std::uint32_t damage = 0;

    bool operator==(const RadiationRing&) const = default;
};

struct RadiationSource {
    std::vector<RadiationRing> rings;  // from the inside out
    Ticks max_exposure;
    std::uint32_t after_damage = 0;
    Ticks geiger_delay;
    float charge_range = 0;
    Ticks shot_exposure;

    bool operator==(const RadiationSource&) const = default;
};

struct DarkWells {
    float sight_range = 0;

    bool operator==(const DarkWells&) const = default;
};

struct Thicket {
    float sting_range = 0;
    std::uint32_t sting_damage = 0;
    Ticks sting_interval;
    Ticks vine_interval;
    std::array<float, 3> vine_chances = {};
    Ticks vine_hold;
    std::uint32_t vine_damage = 0;

    bool operator==(const Thicket&) const = default;
};

struct QuantumTiles {
    Ticks tile_cooldown;
    Ticks ghost_time;
    float wormhole_reach = 0;

    bool operator==(const QuantumTiles&) const = default;
};

struct Maze {
    Ticks ram_run;
    float run_share = 0;
    float run_turn = 0;
    float ram_reach = 0;
    float ram_cone = 0;
    std::uint32_t ram_damage = 0;
    Ticks knees_time;
    float sense_range = 0;
    float fray_regen_factor = 0;

    bool operator==(const Maze&) const = default;
};

struct BiomesConfig {
    bool biome_features = false;
    std::uint32_t layout_variants = 0;
    LayoutSource layouts = LayoutSource::Generated;
    TallGrass forest;
    ShallowWater lagoon;
    LavaCracks forge;
    Ricochet crystal_canyon;
    Spores mycelium;
    LowGravity regolith;
    LiveTracks server_room;
    RadiationSource reactor;
    DarkWells abode;
    Thicket garden;
    QuantumTiles quantum_field;
    Maze labyrinth;

    bool operator==(const BiomesConfig&) const = default;
};

}  // namespace qv_sim::config

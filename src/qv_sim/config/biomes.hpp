#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "qv_base/fields.hpp"
#include "qv_sim/config/spans.hpp"
#include "qv_sim/config/units.hpp"

// biomes.ron: what each biome does to those who fight in it. The document explains every number.
// Distances are metres, angles degrees, damage HP (a second, where it lasts), times ticks.
namespace qv_sim::config {

enum class LayoutSource : std::uint8_t { Generated, Plain };
QV_NAMES(LayoutSource, "Generated", "Plain")

struct TallGrass {
    float grass_sight_range = 0;
    Ticks conceal_time;
    Ticks linger_time;
    float calm_regen_factor = 0;

    bool operator==(const TallGrass&) const = default;
};
QV_RECORD(TallGrass, grass_sight_range, conceal_time, linger_time, calm_regen_factor)

struct ShallowWater {
    float speed_factor = 0;
    float dive_sight_range = 0;
    Ticks dive_time;
    Regen water_regen;

    bool operator==(const ShallowWater&) const = default;
};
QV_RECORD(ShallowWater, speed_factor, dive_sight_range, dive_time, water_regen)

struct LavaCracks {
    std::uint32_t damage = 0;
    Ticks heat_time;
    float heat_factor = 0;
    Ticks forge_interval;
    std::uint32_t forge_magazines = 0;

    bool operator==(const LavaCracks&) const = default;
};
QV_RECORD(LavaCracks, damage, heat_time, heat_factor, forge_interval, forge_magazines)

struct Ricochet {
    std::uint32_t bounces = 0;
    float damage_factor = 0;
    float skin_factor = 0;
    Ticks skin_cooldown;

    bool operator==(const Ricochet&) const = default;
};
QV_RECORD(Ricochet, bounces, damage_factor, skin_factor, skin_cooldown)

struct Spores {
    Ticks hallucination_duration;
    std::uint32_t mirages = 0;
    float bot_aim_error_factor = 0;

    bool operator==(const Spores&) const = default;
};
QV_RECORD(Spores, hallucination_duration, mirages, bot_aim_error_factor)

struct LowGravity {
    float gravity_factor = 0;
    Ticks phase_cooldown;

    bool operator==(const LowGravity&) const = default;
};
QV_RECORD(LowGravity, gravity_factor, phase_cooldown)

struct LiveTracks {
    Ticks warning;
    Ticks live;
    Ticks off;
    std::uint32_t damage = 0;
    float charge_factor = 0;
    Span track_share;

    bool operator==(const LiveTracks&) const = default;
};
QV_RECORD(LiveTracks, warning, live, off, damage, charge_factor, track_share)

struct RadiationRing {
    float range = 0;
    std::uint32_t damage = 0;

    bool operator==(const RadiationRing&) const = default;
};
QV_RECORD(RadiationRing, range, damage)

struct RadiationSource {
    std::vector<RadiationRing> rings;  // from the inside out
    Ticks max_exposure;
    std::uint32_t after_damage = 0;
    Ticks geiger_delay;
    float charge_range = 0;
    Ticks shot_exposure;

    bool operator==(const RadiationSource&) const = default;
};
QV_RECORD(RadiationSource, rings, max_exposure, after_damage, geiger_delay, charge_range, shot_exposure)

struct DarkWells {
    float sight_range = 0;

    bool operator==(const DarkWells&) const = default;
};
QV_RECORD(DarkWells, sight_range)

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
QV_RECORD(Thicket, sting_range, sting_damage, sting_interval, vine_interval, vine_chances, vine_hold, vine_damage)

struct QuantumTiles {
    Ticks tile_cooldown;
    Ticks ghost_time;
    float wormhole_reach = 0;

    bool operator==(const QuantumTiles&) const = default;
};
QV_RECORD(QuantumTiles, tile_cooldown, ghost_time, wormhole_reach)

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
QV_RECORD(Maze, ram_run, run_share, run_turn, ram_reach, ram_cone, ram_damage, knees_time, sense_range,
          fray_regen_factor)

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
QV_RECORD(BiomesConfig, biome_features, layout_variants, layouts, forest, lagoon, forge, crystal_canyon, mycelium,
          regolith, server_room, reactor, abode, garden, quantum_field, labyrinth)

}  // namespace qv_sim::config

#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <optional>

#include "qv_cube/shape.hpp"
#include "qv_sim/config/kinds.hpp"
#include "qv_sim/config/units.hpp"

// races.ron: where each race is at home, what it withstands and what its ultimate does. The document explains every
// number.
namespace qv_sim::config {

// The biomes of the faces of the Cube, by Face, unless a match draws others. The other six get a face when a player
// picks their race, or single rooms where all races play.
inline constexpr std::array face_biomes{Biome::CrystalCanyon, Biome::Forge,  Biome::Mycelium,
                                        Biome::Regolith,      Biome::Lagoon, Biome::Forest};

struct RadiationProof {
    float stamina_rest = 0;
    float stamina_outburst = 0;

    bool operator==(const RadiationProof&) const = default;
};
QV_RECORD(RadiationProof, stamina_rest, stamina_outburst)

// One record for all twelve ultimates; a race reads only the numbers that its own ultimate knows.
struct RaceUltimate {
    Ticks time;
    float radius = 0;
    std::uint32_t damage = 0;
    float speed = 0;
    std::uint8_t count = 0;
    Ticks period;
    Ticks period_most;
    Ticks knees_time;
    Ticks shot_period;
    float gap = 0;
    float harm_share = 0;
    std::uint32_t health = 0;
    float shot_factor = 0;
    float keep_share = 0;

    bool operator==(const RaceUltimate&) const = default;
};
QV_RECORD(RaceUltimate, time, (radius), (damage), (speed), (count), (period), (period_most), (knees_time),
          (shot_period), (gap), (harm_share), (health), (shot_factor), (keep_share))

struct RaceConfig {
    Biome home_biome = Biome::Forest;
    std::optional<RaceTrait> race_trait;
    std::optional<RadiationProof> radiation_proof;
    bool light_proof = false;
    RaceUltimate ultimate;

    bool operator==(const RaceConfig&) const = default;
};
QV_RECORD(RaceConfig, home_biome, race_trait, radiation_proof, (light_proof), ultimate)

struct RacesConfig {
    std::uint8_t fighters_per_race = 0;
    std::map<Race, RaceConfig> races;

    // Every checked configuration names all twelve races.
    const RaceConfig& race(Race race) const;
    // The face of the race's home biome in face_biomes, if it has one.
    std::optional<qv_cube::Face> home_face(Race race) const;

    bool operator==(const RacesConfig&) const = default;
};
QV_RECORD(RacesConfig, fighters_per_race, races)

}  // namespace qv_sim::config

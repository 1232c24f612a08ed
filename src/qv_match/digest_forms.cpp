#include "qv_match/digest_forms.hpp"

#include <algorithm>
#include <map>
#include <utility>

#include "qv_base/codec.hpp"
#include "qv_sim/config/arena.hpp"
#include "qv_sim/config/biomes.hpp"
#include "qv_sim/config/fighter.hpp"
#include "qv_sim/config/flow.hpp"
#include "qv_sim/config/guardian.hpp"
#include "qv_sim/config/layouts.hpp"
#include "qv_sim/config/modes.hpp"
#include "qv_sim/config/perception.hpp"
#include "qv_sim/config/races.hpp"
#include "qv_sim/config/traits.hpp"
#include "qv_sim/config/tutorial.hpp"
#include "qv_sim/config/weapons.hpp"

namespace qv_match {

using namespace qv_sim::config;
using qv_base::Bytes;
using qv_base::encode;

namespace {

bool has_face(Biome biome) { return std::ranges::find(face_biomes, biome) != face_biomes.end(); }

void write_templates(Bytes& bytes, const Config& config, bool of_faces) {
    for (std::size_t i = 0; i < biome_count; ++i)
        if (has_face(static_cast<Biome>(i)) == of_faces) encode(bytes, config.templates[i].variants);
}

void write_races(Bytes& bytes, const RacesConfig& races) {
    std::map<Race, RaceConfig> at_home;
    for (const auto& [race, entry] : races.races) {
        if (races.home_face(race)) at_home.emplace(race, entry);
        encode(bytes, std::pair(entry.light_proof, entry.radiation_proof));
    }
    encode(bytes, races.fighters_per_race);
    encode(bytes, at_home);
}

// What a game mode is called changes no match.
template <class Section>
void write_section(Bytes& bytes, Section section) {
    section.key.clear();
    section.name.clear();
    encode(bytes, section);
}

}  // namespace

void write_shared_rules(Bytes& bytes, const Config& config) {
    WeaponsConfig weapons = config.weapons;
    weapons.loot.larger_cubes.clear();
    encode(bytes, config.flow);
    encode(bytes, config.arena);
    encode(bytes, config.fighter);
    encode(bytes, weapons);
    encode(bytes, config.biomes);
    encode(bytes, config.modes.player_turn);
    write_races(bytes, config.races);
    encode(bytes, config.perception);
    write_templates(bytes, config, true);
}

void write_off_face_rules(Bytes& bytes, const Config& config) {
    std::map<Race, Biome> homes;
    std::map<Race, RaceTrait> traits;
    std::map<Race, RaceUltimate> ultimates;
    for (const auto& [race, entry] : config.races.races) {
        if (config.races.home_face(race)) continue;
        homes.emplace(race, entry.home_biome);
        if (entry.race_trait) traits.emplace(race, *entry.race_trait);
        ultimates.emplace(race, entry.ultimate);
    }
    encode(bytes, homes);
    if (!traits.empty()) encode(bytes, traits);
    encode(bytes, ultimates);
    write_templates(bytes, config, false);

    const BiomesConfig& biomes = config.biomes;
    encode(bytes, biomes.server_room);
    encode(bytes, biomes.reactor);
    encode(bytes, biomes.abode);
    encode(bytes, biomes.garden);
    encode(bytes, biomes.quantum_field);
    encode(bytes, biomes.labyrinth);
}

void write_mode_rules(Bytes& bytes, const Config& config, GameMode mode) {
    const ModesConfig& modes = config.modes;
    encode(bytes, static_cast<std::uint8_t>(mode));
    if (!traits_of(mode).playable) return;  // nothing but a Cube to look at
    if (traits_of(mode).by_kills) write_section(bytes, modes.deathmatch);
    switch (mode) {  // numbers that it alone plays by
        case GameMode::Tutorial:
            write_section(bytes, modes.tutorial);
            encode(bytes, *modes.tutorial.course);
            break;
        case GameMode::Training: encode(bytes, config.guardian); break;
        case GameMode::BattleRoyale:
        case GameMode::Deathmatch:
        case GameMode::Single:
        case GameMode::MenuBackdrop:
        case GameMode::CardBackdrop: break;
    }
    write_off_face_rules(bytes, config);
}

void write_size_rules(Bytes& bytes, const Config& config, std::uint8_t size) {
    const auto& larger = config.weapons.loot.larger_cubes;
    encode(bytes, size);
    if (const auto loot = larger.find(size); loot != larger.end()) encode(bytes, loot->second);
    encode(bytes, config.guardian);
}

}  // namespace qv_match

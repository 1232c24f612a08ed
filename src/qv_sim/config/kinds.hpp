#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

// The kinds that more than one document names. Their numbers are part of saved matches and of the network: a new kind
// goes to the end of its list.
namespace qv_sim::config {

enum class Biome : std::uint8_t {
    Forest,
    Lagoon,
    Forge,
    CrystalCanyon,
    Mycelium,
    Regolith,
    Garden,
    QuantumField,
    ServerRoom,
    Reactor,
    Abode,
    Labyrinth,
};
inline constexpr std::size_t biome_count = 12;
inline constexpr std::string_view biome_names[] = {"Forest",     "Lagoon",   "Forge",  "CrystalCanyon",
                                                   "Mycelium",   "Regolith", "Garden", "QuantumField",
                                                   "ServerRoom", "Reactor",  "Abode",  "Labyrinth"};
static_assert(std::size(biome_names) == biome_count);
constexpr std::string_view name(Biome kind) { return biome_names[std::size_t(kind)]; }

enum class Race : std::uint8_t {
    Humans,
    Reptilians,
    Robots,
    Geodes,
    Mycelians,
    Selenites,
    Plants,
    Quantums,
    Cybers,
    Isotopes,
    Cult,
    Minotaurs,
};
inline constexpr std::size_t race_count = 12;
inline constexpr std::string_view race_names[] = {"Humans",    "Reptilians", "Robots", "Geodes",
                                                  "Mycelians", "Selenites",  "Plants", "Quantums",
                                                  "Cybers",    "Isotopes",   "Cult",   "Minotaurs"};
static_assert(std::size(race_names) == race_count);
constexpr std::string_view name(Race kind) { return race_names[std::size_t(kind)]; }

// What a race is born with; most of it answers a feature of a biome.
enum class RaceTrait : std::uint8_t { GrassCover, WaterWalker, LavaProof, CrystalSkin, SporeDecoy, WallPhase };
inline constexpr std::size_t race_trait_count = 6;
inline constexpr std::string_view race_trait_names[] = {"GrassCover",  "WaterWalker", "LavaProof",
                                                        "CrystalSkin", "SporeDecoy",  "WallPhase"};
static_assert(std::size(race_trait_names) == race_trait_count);
constexpr std::string_view name(RaceTrait kind) { return race_trait_names[std::size_t(kind)]; }

// In the order of the weapon slots.
enum class Weapon : std::uint8_t { Sword, Pistol, AutoRifle, Shotgun, Rifle, Railgun };
inline constexpr std::size_t weapon_count = 6;
inline constexpr std::string_view weapon_names[] = {"Sword", "Pistol", "AutoRifle", "Shotgun", "Rifle", "Railgun"};
static_assert(std::size(weapon_names) == weapon_count);
constexpr std::string_view name(Weapon kind) { return weapon_names[std::size_t(kind)]; }

enum class Ability : std::uint8_t { Shield, Heal, Scan, Ammo, Ascetic, Eraser, WorldTwist };
inline constexpr std::size_t ability_count = 7;
inline constexpr std::string_view ability_names[] = {"Shield",  "Heal",   "Scan",      "Ammo",
                                                     "Ascetic", "Eraser", "WorldTwist"};
static_assert(std::size(ability_names) == ability_count);
constexpr std::string_view name(Ability kind) { return ability_names[std::size_t(kind)]; }

// What lies in a room to be picked up. The first numbers are those of the weapons; the sword never lies about.
enum class ItemKind : std::uint8_t { Sword, Pistol, AutoRifle, Shotgun, Rifle, Railgun, Medkit, Grenade };

constexpr ItemKind item_of(Weapon weapon) { return static_cast<ItemKind>(weapon); }

// The game types. The two backdrops are Cubes that only the menu shows.
enum class GameMode : std::uint8_t { BattleRoyale, Deathmatch, Single, Tutorial, MenuBackdrop, CardBackdrop, Training };
inline constexpr std::size_t game_mode_count = 7;

}  // namespace qv_sim::config

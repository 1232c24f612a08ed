#pragma once

#include <cstddef>
#include <cstdint>

#include "qv_base/count.hpp"
#include "qv_base/fields.hpp"

// The kinds that more than one document names. Their numbers are part of saved matches and of the network: a new kind
// goes to the end of its list.
namespace qv_sim::config {

enum class Biome : std::uint8_t {
    Forest,
    Lagoon,
    Forge,  // its sounds are called "crucible"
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
QV_NAMES(Biome, "Forest", "Lagoon", "Forge", "CrystalCanyon", "Mycelium", "Regolith", "Garden", "QuantumField",
         "ServerRoom", "Reactor", "Abode", "Labyrinth")
inline constexpr std::size_t biome_count = qv_base::count_of<Biome>();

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
// The Cult has a second name in documents.
QV_NAMES(Race, "Humans", "Reptilians", "Robots", "Geodes", "Mycelians", "Selenites", "Plants", "Quantums", "Cybers",
         "Isotopes", "Cult", {"Renegades", 10}, "Minotaurs")
inline constexpr std::size_t race_count = qv_base::count_of<Race>();

// The inborn trait of a race, mostly an answer to a feature of a biome.
enum class RaceTrait : std::uint8_t { GrassCover, WaterWalker, LavaProof, CrystalSkin, SporeDecoy, WallPhase };
QV_NAMES(RaceTrait, "GrassCover", "WaterWalker", "LavaProof", "CrystalSkin", "SporeDecoy", "WallPhase")

// In the order of the weapon slots. Players read "assault rifle" for AutoRifle; files and sounds are called "assault".
enum class Weapon : std::uint8_t { Sword, Pistol, AutoRifle, Shotgun, Rifle, Railgun };
QV_NAMES(Weapon, "Sword", "Pistol", "AutoRifle", "Shotgun", "Rifle", "Railgun")
inline constexpr std::size_t weapon_count = qv_base::count_of<Weapon>();

enum class Ability : std::uint8_t { Shield, Heal, Scan, Ammo, Ascetic, Eraser, WorldTwist };
QV_NAMES(Ability, "Shield", "Heal", "Scan", "Ammo", "Ascetic", "Eraser", "WorldTwist")
inline constexpr std::size_t ability_count = qv_base::count_of<Ability>();

// Things to pick up in a room. The first numbers are those of the weapons, though a sword never lies on the floor.
enum class ItemKind : std::uint8_t { Sword, Pistol, AutoRifle, Shotgun, Rifle, Railgun, Medkit, Grenade };
QV_NAMES(ItemKind, "Sword", "Pistol", "AutoRifle", "Shotgun", "Rifle", "Railgun", "Medkit", "Grenade")

constexpr ItemKind item_of(Weapon weapon) { return static_cast<ItemKind>(weapon); }

enum class GameMode : std::uint8_t;  // traits.hpp
enum class PropKind : std::uint8_t;  // props.hpp
enum class ZoneKind : std::uint8_t;  // likewise

}  // namespace qv_sim::config

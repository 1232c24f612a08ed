#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

#include "qv_sim/config/kinds.hpp"
#include "qv_sim/config/units.hpp"

// weapons.ron: the weapons, and the items that lie in the rooms. The document explains every number.
// Distances are metres, angles degrees, damage HP, times ticks.
namespace qv_sim::config {

struct MeleeConfig {
    std::uint32_t damage = 0;
    Ticks swing_interval;
    float arc = 0;
    float reach = 0;

    bool operator==(const MeleeConfig&) const = default;
};

struct BloomConfig {
    float per_shot = 0;
    float max = 0;
    Ticks recovery;

    bool operator==(const BloomConfig&) const = default;
};

struct DamageFalloff {
    float full_damage_range = 0;
    float min_damage_range = 0;
    float min_factor = 0;

    bool operator==(const DamageFalloff&) const = default;
};

struct FirearmConfig {
    std::uint32_t magazine = 0;
    bool automatic = false;
    std::optional<BloomConfig> bloom;
    std::uint32_t damage = 0;
    std::uint32_t pellets = 0;
    Ticks shot_interval;
    float spread = 0;
    float move_spread = 0;
    float bullet_speed = 0;
    std::optional<float> beam_range;  // present: an instant beam instead of bullets
    Ticks reload_time;
    DamageFalloff falloff;

    bool operator==(const FirearmConfig&) const = default;
};

struct HeadshotConfig {
    float below_eyes = 0;
    float factor = 0;

    bool operator==(const HeadshotConfig&) const = default;
};

struct StrikeConfig {
    std::uint32_t damage = 0;
    Ticks windup;
    Ticks interval;
    float back_factor = 0;
    Ticks back_knees;

    bool operator==(const StrikeConfig&) const = default;
};

struct StrikesConfig {
    StrikeConfig one_handed;
    StrikeConfig two_handed;
    float back_cone = 0;

    bool operator==(const StrikesConfig&) const = default;
};

struct GrenadeConfig {
    std::uint32_t max_carried = 0;
    Ticks throw_interval;
    Ticks lower_time;
    Ticks swing_time;
    Ticks fuse;
    float speed = 0;
    float bounce = 0;
    float slide = 0;
    float bounce_fighter = 0;
    float rest_speed = 0;
    std::uint32_t damage = 0;
    float radius = 0;
    float warn_radius = 0;

    bool operator==(const GrenadeConfig&) const = default;
};

// Kinds whose number of rooms the seed of the match deals; counts[i] belongs to kinds[i].
struct SeededFirearms {
    std::vector<Weapon> kinds;
    std::vector<std::uint32_t> counts;

    bool operator==(const SeededFirearms&) const = default;
};

using FirearmCounts = std::map<Weapon, std::uint32_t>;

struct FirearmTable {
    FirearmCounts room_firearms;
    SeededFirearms seeded_firearms;
    std::uint32_t room_grenades = 0;

    bool operator==(const FirearmTable&) const = default;
};

// The counts beside `larger_cubes` are those of the Cube 2×2×2.
struct LootConfig {
    FirearmCounts room_firearms;
    SeededFirearms seeded_firearms;
    std::map<std::uint8_t, FirearmTable> larger_cubes;  // by the edge of the Cube
    std::uint32_t room_grenades = 0;
    std::uint32_t medkits_per_room = 0;
    float min_spawn_distance = 0;
    float pickup_radius = 0;
    std::uint32_t medkit_heal = 0;

    bool operator==(const LootConfig&) const = default;
};

struct WeaponsConfig {
    Ticks switch_time;
    std::uint32_t max_magazines = 0;
    MeleeConfig sword;
    std::map<Weapon, FirearmConfig> firearms;
    float air_spread = 0;
    float crouch_spread_factor = 0;
    std::vector<Weapon> starting_firearms;
    LootConfig loot;
    HeadshotConfig headshot;
    StrikesConfig strike;
    GrenadeConfig grenade;

    bool operator==(const WeaponsConfig&) const = default;
};

}  // namespace qv_sim::config

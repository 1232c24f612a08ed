#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

#include "qv_base/fields.hpp"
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
QV_RECORD(MeleeConfig, damage, swing_interval, arc, reach)

struct BloomConfig {
    float per_shot = 0;
    float max = 0;
    Ticks recovery;

    bool operator==(const BloomConfig&) const = default;
};
QV_RECORD(BloomConfig, per_shot, max, recovery)

struct DamageFalloff {
    float full_damage_range = 0;
    float min_damage_range = 0;
    float min_factor = 0;

    bool operator==(const DamageFalloff&) const = default;
};
QV_RECORD(DamageFalloff, full_damage_range, min_damage_range, min_factor)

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
QV_RECORD(FirearmConfig, magazine, (automatic), bloom, damage, pellets, shot_interval, spread, move_spread,
          (bullet_speed), beam_range, reload_time, falloff)

struct HeadshotConfig {
    float below_eyes = 0;
    float factor = 0;

    bool operator==(const HeadshotConfig&) const = default;
};
QV_RECORD(HeadshotConfig, below_eyes, factor)

struct StrikeConfig {
    std::uint32_t damage = 0;
    Ticks windup;
    Ticks interval;
    float back_factor = 0;
    Ticks back_knees;

    bool operator==(const StrikeConfig&) const = default;
};
QV_RECORD(StrikeConfig, damage, windup, interval, back_factor, back_knees)

struct StrikesConfig {
    StrikeConfig one_handed;
    StrikeConfig two_handed;
    float back_cone = 0;

    bool operator==(const StrikesConfig&) const = default;
};
QV_RECORD(StrikesConfig, one_handed, two_handed, back_cone)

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
QV_RECORD(GrenadeConfig, max_carried, throw_interval, lower_time, swing_time, fuse, speed, bounce, slide,
          bounce_fighter, rest_speed, damage, radius, warn_radius)

// How many rooms each of these kinds lies in: the seed of the match deals out the counts.
struct SeededFirearms {
    std::vector<Weapon> kinds;
    std::vector<std::uint32_t> counts;

    bool operator==(const SeededFirearms&) const = default;
};
QV_RECORD(SeededFirearms, kinds, counts)

using FirearmCounts = std::map<Weapon, std::uint32_t>;

struct FirearmTable {
    FirearmCounts room_firearms;
    SeededFirearms seeded_firearms;
    std::uint32_t room_grenades = 0;

    bool operator==(const FirearmTable&) const = default;
};
QV_RECORD(FirearmTable, room_firearms, (seeded_firearms), (room_grenades))

// All counts outside of `larger_cubes` are those of the Cube 2×2×2.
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
QV_RECORD(LootConfig, room_firearms, seeded_firearms, (larger_cubes), room_grenades, medkits_per_room,
          min_spawn_distance, pickup_radius, medkit_heal)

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

    // Null for the sword, which is no firearm.
    const FirearmConfig* firearm(Weapon weapon) const;
    // The most rounds of its kind that a fighter may hold, loaded and in reserve. None for the sword.
    std::optional<std::uint32_t> max_rounds(Weapon weapon) const;

    bool operator==(const WeaponsConfig&) const = default;
};
QV_RECORD(WeaponsConfig, switch_time, max_magazines, sword, firearms, air_spread, crouch_spread_factor,
          starting_firearms, loot, headshot, strike, grenade)

}  // namespace qv_sim::config

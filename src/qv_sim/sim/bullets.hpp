#pragma once

#include <cstdint>
#include <optional>

#include "qv_sim/config/kinds.hpp"
#include "qv_sim/sim/ids.hpp"

namespace qv_sim::sim {

struct Bullet {
    std::uint32_t shot = 0;  // pellets of one shot share its number
    FighterId shooter = no_fighter;
    config::Weapon weapon{};
    Vec3 position;
    Vec3 direction;
    float speed = 0;
    float flown = 0;
    bool bounced = false;
    Vec3 leg_from;  // where it last changed direction
    bool hot = false;
    float power = 1;                                // the shooter's Factors::shot_power
    std::optional<std::int32_t> fixed_damage = {};  // hundredths; else the weapon's

    friend constexpr bool operator==(const Bullet&, const Bullet&) = default;
};

// A shot that a turret or a copy fires for its owner. It is aimed at the middle of its target.
struct ShotOrder {
    FighterId shooter = no_fighter;
    FighterId target = no_fighter;
    config::Weapon weapon{};
    std::int32_t damage = 0;        // hundredths
    std::optional<Vec3> from = {};  // else the shooter's eyes

    friend constexpr bool operator==(const ShotOrder&, const ShotOrder&) = default;
};

// What others hear and see of the shots of this tick.
struct HeardShot {
    Vec3 from;
    FighterId shooter = no_fighter;
    config::Weapon weapon{};
};
struct BeamTrace {
    FighterId shooter = no_fighter;
    Vec3 from, to;
    std::optional<Vec3> corner = {};  // where it bounced
};

}  // namespace qv_sim::sim

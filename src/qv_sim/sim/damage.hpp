#pragma once

#include <cstdint>
#include <optional>

#include "qv_base/count.hpp"
#include "qv_sim/config/kinds.hpp"
#include "qv_sim/sim/ids.hpp"

namespace qv_sim::sim {

// The values are part of saved matches and of the network protocol.
enum class CauseKind : std::uint8_t {
    darkness,
    sudden_death,
    lava,
    weapon,  // a shot, or the sword
    grenade,
    guardian,
    live_track,
    radiation,
    nettles,
    vines,
    ram,
    ultimate,
    strike,  // a blow with a firearm
};
inline constexpr std::size_t cause_kind_count = qv_base::count_of<CauseKind>();

// What hurt somebody, and who did it. Make one with the functions below; fields that a kind does not use keep their
// default, so equal causes compare equal.
struct Cause {
    CauseKind kind = CauseKind::darkness;
    FighterId fighter = no_fighter;                 // weapon, grenade, ram, ultimate, strike
    config::Weapon weapon = config::Weapon::Sword;  // weapon, strike
    GuardianId guardian = 0;                        // guardian
    bool thorns = false;                            // guardian: its shield returned the attack

    // Only these earn credit, make a guardian turn on its attacker and are returned by its shield.
    constexpr bool by_fighter() const { return fighter != no_fighter; }

    friend constexpr bool operator==(const Cause&, const Cause&) = default;
};

constexpr Cause by_nobody(CauseKind kind) { return {.kind = kind}; }
constexpr Cause by_weapon(FighterId fighter, config::Weapon weapon) {
    return {.kind = CauseKind::weapon, .fighter = fighter, .weapon = weapon};
}
constexpr Cause by_strike(FighterId fighter, config::Weapon weapon) {
    return {.kind = CauseKind::strike, .fighter = fighter, .weapon = weapon};
}
constexpr Cause by_grenade(FighterId fighter) { return {.kind = CauseKind::grenade, .fighter = fighter}; }
constexpr Cause by_ram(FighterId fighter) { return {.kind = CauseKind::ram, .fighter = fighter}; }
constexpr Cause by_ultimate(FighterId fighter) { return {.kind = CauseKind::ultimate, .fighter = fighter}; }
constexpr Cause by_guardian(GuardianId guardian) { return {.kind = CauseKind::guardian, .guardian = guardian}; }
constexpr Cause by_thorns(GuardianId guardian) {
    return {.kind = CauseKind::guardian, .guardian = guardian, .thorns = true};
}

// One entry of the damage queue. Nothing else lowers a fighter's health.
struct Damage {
    FighterId target = no_fighter;
    std::int32_t amount = 0;  // hundredths of an HP
    Vec3 from;                // where it came from
    Cause cause;
    bool head = false;
    bool on_shield = false;   // stopped by the target's photon shield
    bool skin_spent = false;  // the target's crystal skin softened this shot; it softens its later pellets too
    std::uint32_t shot = 0;   // pellets of one shot share its number
};

// The hit that took a fighter's last health.
struct Blow {
    Cause cause;
    bool head = false;

    friend constexpr bool operator==(const Blow&, const Blow&) = default;
};

// Damage of this tick that a fighter is credited with.
struct Hit {
    std::int32_t amount = 0;
    Vec3 from;
    FighterId target = no_fighter;
    FighterId source = no_fighter;
};

}  // namespace qv_sim::sim

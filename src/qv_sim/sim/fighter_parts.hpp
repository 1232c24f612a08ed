#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "qv_sim/config/kinds.hpp"
#include "qv_sim/sim/damage.hpp"
#include "qv_sim/sim/ids.hpp"

// Parts of a fighter that other records use as well. Times are in ticks.
namespace qv_sim::sim {

struct Rounds {
    std::uint32_t loaded = 0;
    std::uint32_t reserve = 0;

    friend constexpr bool operator==(Rounds, Rounds) = default;
};

using Guns = std::array<std::optional<Rounds>, config::weapon_count - 1>;  // from the pistol on

enum class ShieldPhase : std::uint8_t { closed, opening, open, closing };

struct Shield {
    ShieldPhase phase = ShieldPhase::closed;
    std::uint8_t left = 0;  // until it is open or closed

    friend constexpr bool operator==(Shield, Shield) = default;
};

// What the hands do with grenades. In `held` and `swinging` the grenade is live.
enum class HandState : std::uint8_t { weapon_up, lowering, held, raising, ready, swinging };

struct GrenadeHand {
    HandState state = HandState::weapon_up;
    std::uint8_t lowered = 0;  // how far the weapon is down
    std::uint8_t swing = 0;    // how far the arm is back
    bool trigger_up = false;   // the trigger was released since the grenade was taken in hand
    bool let_go = false;       // … since the grenade went live
    std::optional<Tick> blast_at;
    bool hot = false;  // made live by a hot fighter: a stronger blast

    constexpr bool is_live() const { return state == HandState::held || state == HandState::swinging; }

    friend constexpr bool operator==(const GrenadeHand&, const GrenadeHand&) = default;
};

// The running aura, scan or eraser of a fighter.
struct Held {
    bool on = false;              // the aura heals
    std::uint32_t remainder = 0;  // of the healing per second that this fighter gets from auras
    FighterSet found;             // by the scan
    Tick idle = 0;                // since the aura last healed somebody
    Tick ready = 0;               // no new scan or ring before this tick
    Tick end = 0;                 // of the scan or the ring; 0 for none

    friend constexpr bool operator==(const Held&, const Held&) = default;
};

struct Ultimate {
    std::uint32_t charge = 0;
    Tick until = 0;  // 0 when it isn't running

    friend constexpr bool operator==(Ultimate, Ultimate) = default;
};

// Makes a fighter see mirages. Their places follow from these numbers.
struct Daze {
    Tick until = 0;
    Tick began = 0;
    Room room = 0;
    float turn = 0;   // degrees, of the first mirage
    float reach = 0;  // metres from the middle of the room

    friend constexpr bool operator==(const Daze&, const Daze&) = default;
};

// A fighter that went down while its partner still stands, and waits to be raised.
struct Fall {
    Tick fell_at = 0;
    Tick term_end = 0;
    Tick raised_for = 0;  // ticks of the current attempt
    Blow blow;            // gets the credit if it dies
    std::optional<FighterId> raiser;

    friend constexpr bool operator==(const Fall&, const Fall&) = default;
};

inline constexpr std::uint8_t no_piece = 255;

enum class Conduct : std::uint8_t {
    plays,
    stands,    // a mannequin: no command reaches it
    scripted,  // the tutorial aims and fires for it
};

}  // namespace qv_sim::sim

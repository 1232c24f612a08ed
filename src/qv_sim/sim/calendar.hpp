#pragma once

#include <cstdint>
#include <optional>
#include <variant>
#include <vector>

#include "qv_base/numbers.hpp"
#include "qv_cube/move.hpp"
#include "qv_sim/sim/ids.hpp"

namespace qv_sim::sim {

// A turn of a layer. The simulation does not turn it gradually: its cut planes are walls until the commit, when
// everything in the layer is moved at once.
struct Twist {
    qv_cube::Move move;
    Tick announce = 0;
    Tick warn = 0;
    Tick seal = 0;
    Tick commit = 0;

    friend constexpr bool operator==(const Twist&, const Twist&) = default;
};

struct Blackout {
    std::uint8_t step = 0;  // from 1
    RoomSet rooms;
    Tick announce = 0;
    Tick flicker = 0;
    Tick at = 0;

    friend constexpr bool operator==(const Blackout&, const Blackout&) = default;
};

// A layer that a fighter turns by World Twist. It ends at `until` or with the fighter's life.
struct PlayerTurn {
    FighterId fighter = no_fighter;
    qv_cube::Move move;
    Tick from = 0;
    Tick until = 0;

    friend constexpr bool operator==(const PlayerTurn&, const PlayerTurn&) = default;
};

struct SuddenDeathAt {
    Tick at = 0;

    friend constexpr bool operator==(SuddenDeathAt, SuddenDeathAt) = default;
};

struct NothingAhead {
    friend constexpr bool operator==(NothingAhead, NothingAhead) = default;
};
using Ahead = std::variant<NothingAhead, Blackout, Twist, SuddenDeathAt>;

// What the players are told is coming next.
struct Forecast {
    Ahead next;
    Tick due = qv_base::never;  // when it is recomputed

    friend bool operator==(const Forecast&, const Forecast&) = default;
};

// Twists and blackouts still to come, in order of time.
struct Calendar {
    std::vector<Twist> twists;
    std::vector<Blackout> blackouts;
    std::uint32_t ordered = 0;  // twists so far, not counting those of players
    Tick busy_until = 0;        // no twist is announced before the latest one commits

    std::optional<PlayerTurn> turn;
    std::uint32_t turns_made = 0;  // by players
    Forecast forecast;

    // The layer that turns at a tick, and the one whose warning has begun.
    const Twist* turning_at(Tick tick) const {
        for (const auto& twist : twists)
            if (twist.seal <= tick && tick < twist.commit) return &twist;
        return nullptr;
    }
    const Twist* warned_at(Tick tick) const {
        for (const auto& twist : twists)
            if (twist.warn <= tick && tick < twist.commit) return &twist;
        return nullptr;
    }

    friend bool operator==(const Calendar&, const Calendar&) = default;
};

}  // namespace qv_sim::sim

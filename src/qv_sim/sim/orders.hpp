#pragma once

#include <cstdint>
#include <optional>

#include "qv_sim/sim/fighter_parts.hpp"
#include "qv_sim/sim/ids.hpp"

// Orders of the game modes, carried out at the end of the tick.
namespace qv_sim::sim {

// Where somebody stands in a room, and the floor point it looks at.
struct Stand {
    Vec2 at;
    Vec2 facing;

    friend constexpr bool operator==(const Stand&, const Stand&) = default;
};

struct RespawnOrder {
    FighterId fighter = no_fighter;
    Room room = 0;
    std::optional<Stand> stand = {};      // else the room's own place
    std::optional<Conduct> conduct = {};  // else it stays as it is
    std::optional<std::uint32_t> mark = {};

    friend constexpr bool operator==(const RespawnOrder&, const RespawnOrder&) = default;
};

struct RelocationOrder {
    FighterId fighter = no_fighter;
    Room room = 0;
    Stand stand;

    friend constexpr bool operator==(const RelocationOrder&, const RelocationOrder&) = default;
};

// When a timer is due, the game mode gets its number. In Sim::returns, the number says who respawns.
struct Timer {
    std::uint32_t number = 0;
    Tick due = 0;
    Tick period = 0;  // 0 for once

    friend constexpr bool operator==(Timer, Timer) = default;
};

}  // namespace qv_sim::sim

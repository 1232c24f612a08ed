#pragma once

#include <cstdint>
#include <optional>

#include "qv_cube/move.hpp"
#include "qv_sim/config/kinds.hpp"
#include "qv_sim/mode/lessons.hpp"
#include "qv_sim/mode/plan.hpp"

namespace qv_sim::mode {

// How twists come to the calendar: from the plan, then, where the game mode wants it, by chance.
struct Drive {
    Tick lead = 0;  // from the announcement to the commit
    Tick warning = 0;
    Tick rotation = 0;
    std::uint32_t next = 0;  // the first twist of the plan, scramble and solve in one, that is not on the calendar yet

    bool at_random = false;
    std::uint32_t quick_count = 0;  // so many first random twists turn at once …
    Tick quick_ticks = 0;           // … and take so long
    Tick end = 0;                   // no random twist from here on
    std::uint16_t repeat_permille = 0;
    std::optional<qv_cube::Move> last;
    std::optional<qv_cube::Move> before_last;

    friend constexpr bool operator==(const Drive&, const Drive&) = default;
};

enum class Decision : std::uint8_t { last_team, deathmatch, time };

// What one game mode keeps of its match.
struct Mode {
    config::GameMode kind{};
    config::Race player{};  // the race of the one player of the single match, the tutorial and the training
    Plan plan;
    Drive drive;
    std::optional<Decision> decision;  // the match is over; results are made of it at the end of the tick
    std::optional<Lessons> lessons;    // of a tutorial

    friend bool operator==(const Mode&, const Mode&) = default;
};

}  // namespace qv_sim::mode

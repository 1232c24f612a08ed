#pragma once

#include <cstdint>
#include <optional>

#include "qv_cube/move.hpp"
#include "qv_sim/config/kinds.hpp"
#include "qv_sim/mode/lessons.hpp"
#include "qv_sim/mode/plan.hpp"

namespace qv_sim::mode {

// How twists get onto the calendar: from the plan, then at random if the game mode wants it.
struct Drive {
    Tick lead = 0;  // from the announcement to the commit
    Tick warning = 0;
    Tick rotation = 0;
    std::uint32_t next = 0;  // the first twist not on the calendar yet, counted through scramble, then solve

    bool at_random = false;
    std::uint32_t quick_count = 0;  // this many random twists at the start turn without a warning …
    Tick quick_ticks = 0;           // … and take this long each
    Tick end = 0;                   // no random twist from here on
    std::uint16_t repeat_permille = 0;
    std::optional<qv_cube::Move> last;
    std::optional<qv_cube::Move> before_last;

    friend constexpr bool operator==(const Drive&, const Drive&) = default;
};

enum class Decision : std::uint8_t { last_team, deathmatch, time };

// The state of a match's game mode.
struct Mode {
    config::GameMode kind{};
    config::Race player{};  // the race of the one player of the single match, the tutorial and the training
    Plan plan;
    Drive drive;
    std::optional<Decision> decision;  // set once the match is decided; run_schedule turns it into results
    std::optional<Lessons> lessons;    // of a tutorial

    friend bool operator==(const Mode&, const Mode&) = default;
};

}  // namespace qv_sim::mode

#pragma once

#include <cstdint>

#include "qv_base/numbers.hpp"
#include "qv_sim/config/units.hpp"

namespace qv_sim::mode {

// The timers of game modes, by number.
inline constexpr std::uint32_t lesson_timer = 1;
inline constexpr std::uint32_t time_limit_timer = 2;

// How long the first twist of the Cube behind the menu takes.
inline constexpr qv_base::Tick menu_start_time = 120;

// The time limit of matches that nobody wins: a day.
inline constexpr qv_base::Tick longest_match = 24 * 60 * 60 * config::ticks_per_second;

}  // namespace qv_sim::mode

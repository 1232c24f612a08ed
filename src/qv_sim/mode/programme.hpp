#pragma once

#include "qv_sim/config/units.hpp"
#include "qv_sim/mode/mode.hpp"
#include "qv_sim/sim/setup.hpp"

namespace qv_sim::mode {

// What a game mode begins its match with: its programme and how the Cube will turn.
Mode make_mode(const MatchSetup& setup);

// No programme: the first twists share the time before `start`, then one follows another until `end`.
void turn_at_random(Mode& mode, Tick start, std::uint32_t start_twists, config::Chance repeat, Tick end);

// Scrambles the Cube behind the menu, which is never shown solved.
void scramble_for_menu(qv_cube::Cube& cube);

}  // namespace qv_sim::mode

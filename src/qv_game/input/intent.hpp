#pragma once

#include <bitset>
#include <cstdint>
#include <optional>

#include "qv_cube/move.hpp"
#include "qv_game/input/controls.hpp"
#include "qv_sim/config/kinds.hpp"
#include "qv_sim/sim/command.hpp"

namespace qv_game {

using qv_base::Vec3;

// What the player wants of his fighter. Frames and ticks don't coincide: what is held goes into every tick, and a press
// into exactly one, even if it was released before that tick came.
struct Intent {
    std::bitset<control_count> held, pressed;        // `pressed`: since the last tick
    Vec2 walk;                                       // by a stick
    std::optional<qv_sim::config::Ability> ability;  // chosen on a page, sent until the fighter has one
    std::optional<qv_cube::Move> twist;
    std::uint8_t new_weapon = 0;    // its slot, from 1: just picked up, and drawn unless the player chooses another
    Vec3 view{0, 0, -1};            // where the player looks, in the picture
    std::uint8_t trigger_left = 0;  // ticks for which one press still fires
};

void take(Intent& intent, const Controls& controls);

// The command for the next tick, with the wish relative to `view`. Its look is not set. `walk` is the speed of a walk,
// as a share of a run. With `holds_trigger` a held trigger stays pulled; without, a press fires once.
qv_sim::sim::Command wanted(const Intent& intent, float walk, bool holds_trigger);

// Once a tick has taken them.
void spend_presses(Intent& intent);

// Turns the view by degrees to the right and up, but never to straight up or down.
void turn_view(Intent& intent, Vec3 up, Vec2 degrees);

}  // namespace qv_game

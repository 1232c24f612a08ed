#pragma once

#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Puts a twist onto the calendar that warns at once, and gives it.
Twist order_now(Sim& sim, qv_cube::Move move, Tick at);

// A player's turn goes before twists that have not begun to warn: they wait until it is done.
void insert_twist(Calendar& calendar, const Twist& twist);

// Brings the plan and the random twists onto the calendar up to a tick.
void drive_cube(Sim& sim, Tick until);

}  // namespace qv_sim::game

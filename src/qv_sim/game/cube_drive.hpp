#pragma once

#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// How twists come onto the calendar. Each gives the twist that it ordered.
Twist order_quick(Sim& sim, qv_cube::Move move, Tick at, Tick duration);  // turns at once
Twist order_now(Sim& sim, qv_cube::Move move, Tick at);                   // warns at once
Twist order_ahead(Sim& sim, qv_cube::Move move, Tick at);                 // commits after the drive's lead

// A player's turn goes before twists that have not begun to warn: they are dropped, or wait until it is done.
void insert_twist(Calendar& calendar, const Twist& twist, bool drop_later);

// Brings the plan and the random twists onto the calendar up to a tick.
void drive_cube(Sim& sim, Tick until);

}  // namespace qv_sim::game

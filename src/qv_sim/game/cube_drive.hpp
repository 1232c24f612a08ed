#pragma once

#include "qv_sim/sim/calendar.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Schedules a twist whose warning begins at once, and returns it.
Twist order_now(Sim& sim, qv_cube::Move move, Tick at);

// Schedules a player's turn. Twists whose warning has not begun are postponed until it is done.
void insert_twist(Calendar& calendar, const Twist& twist);

// Schedules planned and random twists up to a tick.
void schedule_twists(Sim& sim, Tick until);

}  // namespace qv_sim::game

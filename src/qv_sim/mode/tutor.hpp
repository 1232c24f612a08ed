#pragma once

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::mode {

// Writes the commands of mannequins and scripted fighters, and removes what the lesson forbids from all commands.
void write_scripted_commands(Sim& sim);

// Phase. Sees what the student did in this tick and moves the lesson on.
void watch_student(Sim& sim, TickContext& tick);

// Phase. Carries out what the lesson orders: an ability, a full bar, somebody withdrawn.
void carry_out_lesson(Sim& sim, TickContext& tick);

}  // namespace qv_sim::mode

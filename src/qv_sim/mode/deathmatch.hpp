#pragma once

#include "qv_sim/sim/fwd.hpp"

// Everybody against everybody, and the dead come back.
namespace qv_sim::mode {

void set_up_deathmatch(Sim& sim);
void check_score(Sim& sim);  // decides the match when somebody has enough kills

void send_back_later(Sim& sim, FighterId fighter);
void send_to_empty_room(Sim& sim, FighterId fighter);

void say_winner(Sim& sim, const Results& results);

}  // namespace qv_sim::mode

#pragma once

#include "qv_sim/sim/fwd.hpp"

// The last team alive wins.
namespace qv_sim::mode {

void set_up_battle_royale(Sim& sim);
void say_standing_lines(Sim& sim);  // who is left, which phase it is, who stands in the dark
void count_teams(Sim& sim);         // decides the match when one is left

void tell_partners_of_fall(Sim& sim, FighterId fighter);
void stop_calling_partners(Sim& sim, FighterId fighter);

}  // namespace qv_sim::mode

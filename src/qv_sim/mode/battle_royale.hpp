#pragma once

#include "qv_sim/sim/fwd.hpp"

// The last team alive wins.
namespace qv_sim::mode {

void show_status_lines(Sim& sim);  // who is left, which phase it is, who stands in the dark

void tell_partners_of_fall(Sim& sim, FighterId fighter);
void stop_calling_partners(Sim& sim, FighterId fighter);

}  // namespace qv_sim::mode

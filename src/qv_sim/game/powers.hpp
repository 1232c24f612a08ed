#pragma once

#include "qv_sim/sim/fwd.hpp"

// What the ultimate of each race does. When one starts and ends is decided in ultimates.hpp.
namespace qv_sim::game {

void start_power(Sim& sim, Fighter& fighter);
void run_power(Sim& sim, Fighter& fighter, Tick elapsed);  // 0 in the tick of the start

// Removes what the fighter put on itself and left in the world. Effects on others expire by themselves.
void clear_power(Sim& sim, const Fighter& fighter);

}  // namespace qv_sim::game

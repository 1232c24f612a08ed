#pragma once

#include <cstdint>

#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. The bars fill, and the running ultimates of all races do their work.
void run_ultimates(Sim& sim, TickContext& tick);

// The ultimate key. False if the fighter can't start it now.
bool start_ultimate(Sim& sim, FighterId fighter);

// Ends it early: the fighter died or fell, or somebody ended it. False if none ran, and for roots, which go on.
bool end_ultimate(Sim& sim, FighterId fighter);

// What fills the bar besides time. `hundredths`: the HP healed or the damage stopped.
enum class BarGain : std::uint8_t { kill, guardian_kill, scan, healed, stopped };
void charge_bar(Sim& sim, FighterId fighter, BarGain gain, std::int32_t hundredths = 0);
std::uint32_t full_bar(const Sim& sim);

}  // namespace qv_sim::game

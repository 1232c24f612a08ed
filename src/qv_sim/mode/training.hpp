#pragma once

#include <cstdint>
#include <vector>

#include "qv_sim/config/kinds.hpp"
#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/orders.hpp"

// A shooting range: weapons, grenades, mannequins of every race and a guardian that stands still.
namespace qv_sim::mode {

inline constexpr Tick training_return = 600;  // until a mannequin or the guardian stands again

// The player, then twenty mannequins among whom every race is.
std::vector<config::Race> training_races(config::Race player, std::uint64_t seed);

void set_up_training(Sim& sim);
RespawnOrder training_stand(const Sim& sim, FighterId fighter);
void bring_back_training(Sim& sim, std::uint32_t number);  // a fighter, or the guardian by its own number

void on_training_death(Sim& sim, FighterId fighter);
void on_training_guardian_death(Sim& sim);

}  // namespace qv_sim::mode

#pragma once

#include <cstdint>

#include "qv_sim/sim/biomes.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Picks the radiating piece of every Reactor room at random.
void choose_cores(Sim& sim);

// One tick of doses, exposure, charges and Geiger counters.
void tick_radiation(Sim& sim);

// A dose for one fighter, in any room, until its end. The same source renews the one that it gave before.
void apply_outburst(Sim& sim, const Outburst& outburst);

// The shot of a charged fighter takes the charge with it; every enemy that it hits is irradiated, once.
void move_charge_to_shot(Sim& sim, FighterId shooter, std::uint32_t shot);
void irradiate_by_shot(Sim& sim, std::uint32_t shot, FighterId shooter, FighterId target);

bool is_irradiated(const Sim& sim, FighterId fighter);  // and so does not regenerate
void clear_exposure(Sim& sim, FighterId fighter);
void end_doses(Sim& sim, FighterId fighter);  // the exposure and all outbursts on it

}  // namespace qv_sim::game

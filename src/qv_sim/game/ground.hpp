#pragma once

#include <array>
#include <optional>

#include "qv_sim/sim/fighter.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. What the floor, the cover and the race of every fighter do to it.
void tick_ground(Sim& sim, TickContext& tick);

// Draws what the biomes keep of every room. Once, after the rooms are made.
void prepare_rooms(Sim& sim);

bool is_at_home(const Sim& sim, const Fighter& fighter);  // its room has its race's biome

// Whether a fighter could pass each side of its room now, in the order of the borders.
std::array<bool, 4> phase_sides(const Sim& sim, FighterId fighter);

}  // namespace qv_sim::game

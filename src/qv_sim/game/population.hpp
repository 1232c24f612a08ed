#pragma once

#include <span>

#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/orders.hpp"

namespace qv_sim::game {

struct Roster;

// The last step of making a match: its fighters, items, guardians and first lines, at tick 0.
void populate(Sim& sim, const Roster& roster, std::span<const Room> start_rooms);

// Puts a fighter into play, at the start and after each death. False if it already is.
bool arm(Sim& sim, const RespawnOrder& order);

// Moves a fighter somewhere else, facing along `look`, and finds its room.
void place(Sim& sim, FighterId fighter, Vec3 position, Vec3 look);

}  // namespace qv_sim::game

#pragma once

#include "qv_sim/movement/movement.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. Stamina and pace, then the one step of every fighter, then those that overlap move apart, then the rooms.
void move_fighters(Sim& sim, TickContext& tick);

// Finds the room under a fighter and what it stands on there. Whoever puts a fighter somewhere else calls it.
void find_ground(Sim& sim, Fighter& fighter);

// Moves a fighter by a tick with this command, from another motion than its own; the heading is that of a charge.
// Nothing of the match changes: it is for a copy that learns late where its fighter was.
void move_again(Sim& sim, FighterId fighter, const Command& command, movement::Motion& motion, qv_base::Vec3& heading);

// How every body starts, steers and falls in a room. Its speed and its size are up to the caller.
movement::MoveTerms terms_in(const Sim& sim, Room room);

}  // namespace qv_sim::game

#pragma once

#include "qv_sim/movement/movement.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. Stamina and pace, then the one step of every fighter, then those that overlap move apart, then the rooms.
void move_fighters(Sim& sim, TickContext& tick);

// Finds the room under a fighter and what it stands on there. Whoever puts a fighter somewhere else calls it.
void find_ground(Sim& sim, Fighter& fighter);

// Where a tick with this command leads a fighter from another motion than its own. Nothing of the match changes: it is
// for a copy that learns late where its fighter was.
movement::Motion moved_from(Sim& sim, FighterId fighter, const movement::Motion& motion, const Command& command);

// How every body starts, steers and falls in a room. Its speed and its size are up to the caller.
movement::MoveTerms terms_in(const Sim& sim, Room room);

}  // namespace qv_sim::game

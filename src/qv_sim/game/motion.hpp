#pragma once

#include "qv_sim/movement/movement.hpp"
#include "qv_sim/sim/fwd.hpp"

namespace qv_sim::game {

// Phase. Every fighter pays stamina and takes its one step. Then overlapping ones move apart, and all find their room.
void move_fighters(Sim& sim, TickContext& tick);

// Finds the room under a fighter and what it stands on there. Call it after moving a fighter in any other way.
void update_ground(Sim& sim, Fighter& fighter);

// Replays a tick of a fighter's movement from another motion than its own; `heading` is that of a charge. The match
// doesn't change: this is for a client that learns late where its fighter was.
void replay_move(Sim& sim, FighterId fighter, const Command& command, movement::Motion& motion, qv_base::Vec3& heading);

// How every body starts, steers and falls in a room. Its speed and its size are up to the caller.
movement::MoveTerms terms_in(const Sim& sim, Room room);

}  // namespace qv_sim::game

#pragma once

#include <cstdint>

#include "qv_sim/sim/fwd.hpp"
#include "qv_sim/sim/ids.hpp"

namespace qv_sim::sim {
struct Item;
}

// How a client's copy of a match is corrected between its steps. Each returns false, and changes nothing, when its
// input does not fit the match.
namespace qv_sim::state {

// Applies an event to the match: deaths, respawns, turns, lines. Also appends it to the events of the copy, for the
// code that shows the match. `tick` is when it happened.
bool apply_event(Sim& sim, const Event& event, Tick tick);

void mark_dead(Sim& sim, FighterId fighter, Tick tick);
bool respawn(Sim& sim, FighterId fighter, Room room);
bool put_at(Sim& sim, FighterId fighter, Vec3 position, Vec3 look);
bool shift(Sim& sim, FighterId fighter, Vec3 by);
void set_score(Sim& sim, FighterId fighter, std::uint16_t kills, std::uint16_t deaths);

// Each adds a thing, or replaces the one with the same number.
bool put_item(Sim& sim, const Item& item);
bool remove_item(Sim& sim, ItemId item);
bool put_grenade(Sim& sim, const Grenade& grenade);
bool remove_grenade(Sim& sim, std::uint32_t number);
bool put_bullet(Sim& sim, const Bullet& bullet, Tick age);  // `age`: for how long it has flown already
bool correct_bullet(Sim& sim, const Bullet& bullet);        // replaces the nearest one of its shooter
bool remove_guardian(Sim& sim, GuardianId guardian);

void set_results(Sim& sim, const Results& results);

}  // namespace qv_sim::state

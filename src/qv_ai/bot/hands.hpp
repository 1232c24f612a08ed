#pragma once

#include <optional>

#include "qv_ai/bot/mind.hpp"

// What the hands do in a tick, in this order. Each writes its part of the command.
namespace qv_ai::bot {

// Turns the view: to where the target was one reaction time ago, else to whatever is worth watching.
void aim(Mind& mind, const Here& here, std::optional<Vec3> way, qv_sim::sim::Command& command);
// Turns the view by at most what the bot can turn in a tick.
Vec3 turned_towards(const Here& here, Vec3 wanted, float haste = 1);
// Flattens a direction: a shot from round an edge of the Cube comes from below, but people look for it along the floor.
Vec3 levelled(const Here& here, Vec3 direction);

// Presses the trigger when the shot would count.
void pull_trigger(Mind& mind, const Here& here, qv_sim::sim::Command& command);

// Draws and loads weapons, raises the shield, starts the ultimate.
void handle_gear(Mind& mind, const Here& here, qv_sim::sim::Command& command);

// Throws a grenade. While one is in hand it also decides where to look, and returns true.
bool handle_grenade(Mind& mind, const Here& here, qv_sim::sim::Command& command);

// When a bullet that will hit arrives; none for one that misses.
std::optional<Tick> time_to_impact(const Here& here, const qv_sim::sim::SeenBullet& bullet);

// Walks, sidesteps, crouches, jumps.
void move_legs(Mind& mind, const Here& here, std::optional<Vec3> way, qv_sim::sim::Command& command);

// The track that the tactic aims at, a fighter's or the guardian's.
const Track* target_track(const Mind& mind);
float target_height(const Here& here, const Mind& mind, const Track& track);

}  // namespace qv_ai::bot

#pragma once

#include <optional>

#include "qv_ai/bot/mind.hpp"

// What lies on the floor: some races hide, heal and arm themselves with it, others had better go round it.
namespace qv_ai::bot {

struct Duel;
using qv_sim::config::ZoneKind;

std::optional<ZoneKind> zone_of(const Here& here, const Spot& spot);

// The gates face each other, so a fighter on the cross between them is seen from everywhere. Its arms are narrower than
// the gates by twice the margin.
bool is_on_cross(const Here& here, Vec2 at, float margin);

// Grass or water to hide in from a threat, for races that it hides.
std::optional<Spot> find_hideout(const Mind& mind, const Here& here, Vec3 threat);

// Lava for a Robot, away from enemies.
std::optional<Spot> find_lava(const Mind& mind, const Here& here, Room room, float reach);

// Water to heal in and grass to wait in, in the bot's own room.
std::optional<Spot> find_water(const Here& here);
std::optional<Spot> find_grass(const Here& here);

// The share of its hiding time that is left.
float cover_share(const Here& here);
bool is_diving(const Here& here);
bool may_hide_under_water(const Mind& mind, const Here& here);

// What the ground under the bot is good for in a firefight; none when it changes nothing.
std::optional<Tactic> use_ground(Mind& mind, const Here& here, const Duel& duel);

}  // namespace qv_ai::bot

#pragma once

#include <array>
#include <optional>

#include "qv_ai/bot/mind.hpp"

// Places that a threat can't see, and places to fire from.
namespace qv_ai::bot {

// The nearest one within `reach` in the bot's own room. It is asked often and looks again only now and then.
std::optional<Spot> find_cover(Mind& mind, const Here& here, Vec3 threat, float reach);

// Whether a fighter that stands there is out of sight, from its head down to its hips.
bool is_covered(const Here& here, const Spot& spot, Vec3 threat_eyes);

// Whether a fighter that stands there could hit a target. The line has to be free lower down, too.
bool has_fire_line(const Here& here, const Spot& spot, const Track& target);

// A step out of cover to the left and to the right of it, where there is a line of fire.
std::array<std::optional<Spot>, 2> steps_out(const Here& here, const Spot& cover, const Track& target);

// Where a shot aimed at a point should still pass, so much lower: a share of the error of the aim there.
float line_margin(const Here& here, float distance);

}  // namespace qv_ai::bot

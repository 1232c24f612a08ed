#pragma once

#include <array>
#include <optional>

#include "qv_ai/bot/mind.hpp"

// Places that a threat can't see, and places to fire from.
namespace qv_ai::bot {

// The nearest one within `reach` in the bot's own room. The result is cached, so it is cheap to call often.
std::optional<Spot> find_cover(Mind& mind, const Here& here, Vec3 threat, float reach);

// Whether a fighter standing there is out of sight from its head down to its hips.
bool is_covered(const Here& here, const Spot& spot, Vec3 threat_eyes);

// Whether a fighter standing there could hit a target. The line has to be clear a little lower, too.
bool has_fire_line(const Here& here, const Spot& spot, const Track& target);

// A step out of cover to the left and to the right of it, where there is a line of fire.
std::array<std::optional<Spot>, 2> peek_spots(const Here& here, const Spot& cover, const Track& target);

// How far below the point of aim the line has to be clear as well: a share of the aim error at that distance, metres.
float line_margin(const Here& here, float distance);

}  // namespace qv_ai::bot

#pragma once

#include "qv_ai/bot/here.hpp"
#include "qv_sim/nav/grid.hpp"

// Places where it hurts to be.
namespace qv_ai::bot {

// A bot with hardly any health keeps away from what others can bear for a while: a reactor's core, stinging plants.
bool is_frail(const Here& here);

// Whether the ground hurts this bot if it stays there.
bool is_harmful(const Here& here, const Spot& spot);
// The nearest place where one can stand without harm.
Spot nearest_safe_spot(const Here& here, const Spot& spot);

// Whether a fighter of this race who is raised there would fall again at once.
bool would_fall_again(const Here& here, qv_sim::config::Race race, const Spot& spot);

// The grid that the bot walks by, valid until the next call. For a frail bot, all that would hurt it is marked as lava.
const qv_sim::nav::Grid& walking_grid(const Here& here);

}  // namespace qv_ai::bot

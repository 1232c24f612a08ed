#pragma once

#include <optional>

#include "qv_ai/bot/mind.hpp"

// Bots of one team. In a pair, the one with the higher number follows and the other leads.
namespace qv_ai::bot {

// The mate that is still in play.
const qv_sim::sim::Ally* mate_of(const Here& here);
bool is_follower(const Here& here);

// To a fallen mate, if it can still be raised.
std::optional<Goal> raise_mate(Mind& mind, const Here& here);
bool is_raising(const Here& here);
// Whether a raise is so close to its end that nothing breaks it off.
bool is_raise_nearly_done(const Here& here);

std::optional<Goal> follow_mate(Mind& mind, const Here& here);
// Keeps a goal within reach of the mate, or lets the bot wait or go back.
Goal keep_together(Mind& mind, const Here& here, Goal goal);

// Watches the mate; true when it fell or was raised, which calls for a new plan.
bool watch_mate(Mind& mind, const Here& here);

// Where a fallen bot crawls: out of the dark and off ground that hurts, to a mate that comes, else out of sight.
std::optional<Spot> crawl_to(Mind& mind, const Here& here);

}  // namespace qv_ai::bot

#pragma once

#include "qv_ai/bot/here.hpp"
#include "qv_sim/nav/grid.hpp"

// Where it hurts to be.
namespace qv_ai::bot {

// Whoever has hardly any health keeps away from what others bear for a while: a reactor's core, plants that sting.
bool is_frail(const Here& here);

// Ground that hurts this bot when it stays.
bool is_harmful(const Here& here, const Spot& spot);
// The nearest place where one can stand without harm.
Spot made_safe(const Here& here, const Spot& spot);

// Whether somebody of this race who is raised there falls again at once.
bool fells_the_raised(const Here& here, qv_sim::config::Race race, const Spot& spot);

// The floor of the own room as the legs of this bot see it: for the frail, all that hurts them is lava. Good until it
// is asked for again.
const qv_sim::nav::Grid& floor_to_walk(const Here& here);

}  // namespace qv_ai::bot

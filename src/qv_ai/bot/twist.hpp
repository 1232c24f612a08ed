#pragma once

#include "qv_ai/bot/mind.hpp"

namespace qv_ai::bot {

// Adapts a goal to a layer that is about to turn: the bot crosses the cut in time or not at all.
Goal adapt_to_twist(const Mind& mind, const Here& here, Goal goal);

}  // namespace qv_ai::bot

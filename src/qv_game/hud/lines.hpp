#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "qv_sim/sim/line.hpp"
#include "qv_sim/sim/sim.hpp"

namespace qv_game {

using qv_sim::sim::FighterId;
using Names = std::function<std::string(FighterId)>;

// Ticks as a player reads them: 2:05.
std::string clock_text(qv_base::Tick ticks);

// A line of the match in the language of the interface, with its live numbers as `viewed` sees them.
std::string text_of(const qv_sim::sim::Line& line, const qv_sim::sim::Sim& sim, FighterId viewed, const Names& names);

// A note if what the banner announces affects the fighter, too: its room turns with the layer, or goes dark.
std::string_view affected_note(const qv_sim::sim::Sim& sim, const qv_sim::sim::Fighter& fighter);

}  // namespace qv_game

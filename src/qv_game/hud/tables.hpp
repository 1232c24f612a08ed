#pragma once

#include <string>

#include "qv_game/client_state.hpp"
#include "qv_game/hud/lines.hpp"
#include "qv_show/hud/hud.hpp"

namespace qv_game {

// The scoreboard during a match.
BoardView board_of(const Battle& battle, const Scene& scene, const Names& names, std::string title);
// The results, and what the player can do next.
ResultView result_of(const ClientState& state, const Scene& scene, const Names& names, std::string subtitle);

}  // namespace qv_game

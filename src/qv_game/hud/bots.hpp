#pragma once

#include "qv_game/client_state.hpp"
#include "qv_show/hud/hud.hpp"

namespace qv_game {

// What the bots nearby are doing, for developers: a label over each, and lines to where it goes and to whom it fights.
void put_bots(qv_show::HudView& hud, const Battle& battle, const Scene& scene, float aspect);

}  // namespace qv_game

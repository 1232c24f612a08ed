#pragma once

#include "engine/ecs/view.hpp"
#include "qv_game/client_state.hpp"

namespace qv_game {

// Beside the sections stands the player's hero; while one is chosen, the one that is looked at.
void show_hero(ClientState& state, const engine::ecs::View& view);

}  // namespace qv_game

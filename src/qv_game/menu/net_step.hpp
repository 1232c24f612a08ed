#pragma once

#include "qv_game/client_state.hpp"

namespace qv_game {

// The network's pages hear of the session, and give way to the battle until it is over.
void follow_session(ClientState& state, const engine::ecs::View& view);

}  // namespace qv_game

#pragma once

#include "engine/ecs/view.hpp"
#include "qv_game/client_state.hpp"

namespace qv_game {

SessionOptions session_options(const cli::Launch& launch);

// Step of the frame: steps the network once, whether or not a tick is due. Network battles advance here.
void step_session(ClientState& state, const engine::ecs::View& view);

}  // namespace qv_game

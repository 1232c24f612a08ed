#pragma once

#include "qv_game/client_state.hpp"

namespace qv_game {

NetActions apply_net_options(NetworkPage& page, Choices& choices, const cli::Args& args);
// Whether the run is ready for its picture to be taken.
bool is_ready(const ClientState& state);
bool waits_for_link(const cli::Args& args);  // to take a picture of a moment that soon passes

// Passes the session's notices on to the network's pages, and hides them while a battle is on.
void follow_session(ClientState& state, const engine::ecs::View& view);

}  // namespace qv_game

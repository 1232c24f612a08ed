#pragma once

#include "qv_game/client_state.hpp"

namespace qv_game {

NetActions begin_as_asked(NetworkPage& page, Choices& choices, const cli::Args& args);
// Whether there is what a picture is to be taken of.
bool is_ready(const ClientState& state);
bool waits_for_link(const cli::Args& args);  // with its picture, for a moment that soon passes

// The network's pages hear of the session, and give way to the battle until it is over.
void follow_session(ClientState& state, const engine::ecs::View& view);

}  // namespace qv_game

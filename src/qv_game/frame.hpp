#pragma once

#include "engine/app/app.hpp"
#include "qv_game/client_state.hpp"

namespace qv_game {

// The client's game: its state, and the steps of every frame; where nobody will look, without those that only pictures
// need.
void add_game(engine::app::App& app, ClientState state, bool seen = true);

// What the views of the battle are given. Only while there is a match to see.
std::optional<Scene> scene_of(const ClientState& state, float seconds);

}  // namespace qv_game

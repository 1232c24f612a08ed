#pragma once

#include "engine/app/app.hpp"
#include "qv_game/client_state.hpp"

namespace qv_game {

// Adds the client's state and the steps of its frame. Without `seen`, those that only pictures need are left out.
void add_game(engine::app::App& app, ClientState state, bool seen = true);

// What the battle's views draw from. None while there is no match to show.
std::optional<Scene> scene_of(const ClientState& state, float seconds);

}  // namespace qv_game

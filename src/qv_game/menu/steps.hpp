#pragma once

#include "engine/app/app.hpp"
#include "qv_game/client_state.hpp"

// The menu's part of every frame.
namespace qv_game {

// Before the first frame: the pictures of all pages.
void load_pictures(ClientState& state, const engine::ecs::View& view);
// … the player's choices, and the menu if the program starts with it.
void prepare_menu(ClientState& state, const engine::ecs::View& view);
// Pages take the controls before the fight does.
void use_menu(ClientState& state, const engine::ecs::View& view);
void show_menu(ClientState& state, const engine::ecs::View& view);

}  // namespace qv_game

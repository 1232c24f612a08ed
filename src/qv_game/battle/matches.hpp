#pragma once

#include "engine/ecs/view.hpp"
#include "qv_game/client_state.hpp"

namespace qv_game {

// Steps of the frame. What was asked for is done, and a match that has been made replaces the old one.
void carry_out(ClientState& state, const engine::ecs::View& view);
// Enter begins the next match once one is over, or goes on without the player.
void begin_next(ClientState& state, const engine::ecs::View& view);
void end_film(ClientState& state, const engine::ecs::View& view);
// A match waits until its world is there.
void create_world(ClientState& state, const engine::ecs::View& view);

// The Cube that turns behind the menu, as large as the player has chosen it.
qv_film::Scenario backdrop_of(const ClientState& state);

// A match on this machine goes on, and the player's fighter won't come back.
bool is_out(const Battle& battle);

// After the last chapter of the tutorial that was left: a real match comes next.
bool knows_all(const ClientState& state);

// After the end: the same kind of match with another seed.
qv_film::Scenario next_match(const ClientState& state);

}  // namespace qv_game

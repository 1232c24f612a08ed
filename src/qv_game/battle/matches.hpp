#pragma once

#include "engine/ecs/view.hpp"
#include "qv_game/client_state.hpp"

namespace qv_game {

// Steps of the frame. Carries out the requests, and replaces the old match once a new one is built.
void carry_out(ClientState& state, const engine::ecs::View& view);
// Enter begins the next match once this one is over, or the player is out of it.
void begin_next(ClientState& state, const engine::ecs::View& view);
void end_film(ClientState& state, const engine::ecs::View& view);
// A match doesn't tick before its world has been created.
void create_world(ClientState& state, const engine::ecs::View& view);

// The Cube that turns behind the menu, as large as the player has chosen it.
qv_film::Scenario backdrop_of(const ClientState& state);

// Whether a match on this machine goes on although the player's fighter won't come back.
bool is_player_out(const Battle& battle);

// Whether the last remaining chapter of the tutorial is done, so that a real match comes next.
bool is_course_done(const ClientState& state);

// After the end: the same kind of match with another seed.
qv_film::Scenario next_match(const ClientState& state);

}  // namespace qv_game

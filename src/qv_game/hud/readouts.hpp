#pragma once

#include <string>

#include "engine/ecs/view.hpp"
#include "qv_game/client_state.hpp"

// Optional readouts in a corner of the picture.
namespace qv_game {

void count_frame(Readouts& readouts, const engine::ecs::View& world);
std::string frame_rate_of(const ClientState& state);
// The beginning of a film that would show this very view.
std::string film_text(const ClientState& state, const Scene& scene);

// The player's choice, kept with the settings.
void toggle_fps_counter(ClientState& state);

}  // namespace qv_game

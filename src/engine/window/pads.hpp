#pragma once

#include "engine/window/input.hpp"

union SDL_Event;

namespace engine::window {

// Updates the list of pads if the event is about one, and ignores all others.
void read_pads(const SDL_Event& event, std::vector<Pad>& pads);

}  // namespace engine::window

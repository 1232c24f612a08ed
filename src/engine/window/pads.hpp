#pragma once

#include "engine/window/input.hpp"

union SDL_Event;

namespace engine::window {

// Whoever listens to the window's events hands them on. Those of pads change the list of pads.
void read_pads(const SDL_Event& event, std::vector<Pad>& pads);

}  // namespace engine::window

#pragma once

#include <string>

#include "qv_game/client_state.hpp"

namespace qv_game {

// Lets lines break only between hints, so that a key stays with what it does.
std::string non_breaking(std::string hints);

// "R — reload". Without `does`, the action's usual description is used.
std::string key_hint(std::string_view action, std::string_view does = "");

// The keys that matter now, at the bottom of the picture.
std::string hint_of(const ClientState& state, const Sim& sim);

}  // namespace qv_game

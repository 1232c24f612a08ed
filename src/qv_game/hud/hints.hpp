#pragma once

#include <string>

#include "qv_game/client_state.hpp"

namespace qv_game {

// A key stays with what it does: lines break between hints.
std::string tied(std::string hints);

// "R — reload". What it does goes by the action's own word unless it has a better name.
std::string key_hint(std::string_view action, std::string_view does = "");

// The keys that matter now, along the foot of the picture.
std::string hint_of(const ClientState& state, const Sim& sim);

}  // namespace qv_game

#pragma once

#include <string>

#include "qv_game/client_state.hpp"

namespace qv_game {

// The keys that matter now, along the foot of the picture.
std::string hint_of(const ClientState& state, const Sim& sim);

}  // namespace qv_game

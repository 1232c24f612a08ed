#pragma once

#include "engine/ecs/view.hpp"
#include "qv_game/client_state.hpp"
#include "qv_show/hud/hud.hpp"

namespace qv_game {

// What the head-up display shows now.
qv_show::HudView view(const ClientState& state, const Scene& scene);

// The head-up display's part of every frame.
void show_hud(ClientState& state, const engine::ecs::View& view);

}  // namespace qv_game

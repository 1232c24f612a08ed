#pragma once

#include <optional>

#include "engine/ecs/view.hpp"
#include "qv_game/cli/args.hpp"
#include "qv_game/settings/levels.hpp"

namespace qv_game {

struct ClientState;

// The settings of this run as they were last applied to the engine.
struct AppliedSettings {
    std::optional<Levels> levels;
    bool in_menu = false;
    float look_speed = 1;
};

// Step of the frame. Touches the engine only where something has changed.
void apply_settings(ClientState& state, const engine::ecs::View& view);

}  // namespace qv_game

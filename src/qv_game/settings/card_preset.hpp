#pragma once

#include <string>

#include "engine/gpu/gpu.hpp"
#include "qv_game/settings/levels.hpp"

namespace qv_game {

// What a video card can carry. Its levels hold until the player chooses.
struct CardPreset {
    Preset preset = Preset::ultra;
    std::string reason;  // for the log
};
CardPreset card_preset(const engine::gpu::Card& card);

}  // namespace qv_game

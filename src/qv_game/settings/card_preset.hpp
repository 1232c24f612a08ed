#pragma once

#include <string>

#include "engine/gpu/gpu.hpp"
#include "qv_game/settings/levels.hpp"

namespace qv_game {

// What a video card can carry. Its levels hold until the player chooses.
struct CardPreset {
    Preset preset = Preset::ultra;
    bool baked_light = false;  // what stands still in a room is lit once, when it is made
    std::string reason;        // for the log
};
CardPreset card_preset(const engine::gpu::Card& card);

}  // namespace qv_game

#pragma once

#include <string>

#include "engine/gpu/gpu.hpp"
#include "qv_game/settings/levels.hpp"

namespace qv_game {

// The preset that suits a graphics card. It is used until the player chooses.
struct CardPreset {
    Preset preset = Preset::ultra;
    std::string reason;  // for the log
};
CardPreset card_preset(const engine::gpu::Card& card);

}  // namespace qv_game

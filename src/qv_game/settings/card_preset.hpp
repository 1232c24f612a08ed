#pragma once

#include <string>

#include "engine/gpu/gpu.hpp"
#include "qv_game/settings/levels.hpp"

namespace qv_game {

// When what stands still in a room is lit once, as it is made. With `if_simple`: on Low, and wherever else neither
// shadows nor living surfaces are wanted.
enum class BakedLight : std::uint8_t { never, if_simple, always };

// What a video card can carry. Its levels hold until the player chooses.
struct CardPreset {
    Preset preset = Preset::ultra;
    BakedLight baked_light = BakedLight::never;
    std::string reason;  // for the log
};
CardPreset card_preset(const engine::gpu::Card& card);

}  // namespace qv_game

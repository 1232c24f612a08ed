#pragma once

#include <array>
#include <optional>
#include <string_view>

#include "engine/math.hpp"
#include "qv_sim/config/kinds.hpp"

// What each biome looks and sounds like.
namespace qv_show {

enum class Drift : std::uint8_t { sparks, bubbles, spores, leaves, glints, dust };  // how the air's motes move

struct BiomeLook {
    std::string_view name, letters;           // the second on maps; both are keys of their translations
    std::string_view file;                    // of its kit
    std::string_view ambience, step, impact;  // sounds
    // The two tones between which its ground varies, as factors.
    engine::Vec3 ground_tone, other_tone;
    std::uint32_t motes = 0;  // in the air of a room
    float ground_roughness = 1;
    engine::Vec3 colour, light;  // sRGB: in texts, skies and fog; of its lamps and glow
    Drift drift{};
    std::uint8_t mote = 0;                            // the look of its particles
    std::optional<qv_sim::config::ZoneKind> feature;  // the ground that only it has
};

const BiomeLook& look_of(qv_sim::config::Biome biome);

// Converts a colour from sRGB to linear light.
engine::Vec3 linear(engine::Vec3 srgb);

}  // namespace qv_show

#pragma once

#include <cstdint>
#include <optional>

#include "engine/render/scene.hpp"

// How much of a match is drawn, and how. It results from the player's settings, the command line and the card.
namespace qv_show {

struct Quality {
    enum class Post : std::uint8_t { off, light, full };   // bloom, tones and the colour of the room
    enum class Shadows : std::uint8_t { off, low, high };  // off: soft discs under the fighters

    engine::render::Smoothing smoothing = engine::render::Smoothing::msaa4;
    Post post = Post::full;
    Shadows shadows = Shadows::high;
    bool lamps = true;            // every room's own, and the light of the sky; else one even light a room
    bool baked_light = false;     // static things in a room are lit once, when it is built: on Low
    bool living = true;           // water, lava, grass, crystals and mushrooms by their own shaders
    bool fog = false;             // fighters and things fade into haze
    bool full_effects = true;     // else fewer sparks and marks at a time
    bool detailed_floors = true;  // and the small parts of things also in the rooms next door
    bool prop_models = true;      // else only the collision shapes
    float small_parts = 42;       // metres up to which small parts of things and ornaments are drawn
    float angle = 1.2217305f;     // of view in a fight, vertical, radians

    // For comparing and measuring.
    bool old_light = false, wide_light = false;
    bool capsules = false;  // fighters without models
    bool forms = false;     // the solids of the rooms are drawn over their models
    bool sky = true, bloom = true;
    bool hdr = true;                    // else whatever is brighter than white is clipped
    bool lit_structure = true;          // floors and walls; else they show their own colours
    bool occlusion_culling = true;      // what is hidden behind the Cube is culled
    std::optional<bool> depth_prepass;  // of render::Camera; none: as the card needs it
    float scale = 1;                    // of the sides of the picture that the scene is drawn into

    friend bool operator==(const Quality&, const Quality&) = default;
};

}  // namespace qv_show

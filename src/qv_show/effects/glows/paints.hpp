#pragma once

#include <array>

#include "engine/asset/image.hpp"
#include "engine/scene/components.hpp"

// Textures and materials for light.
namespace qv_show::effects {

engine::asset::Image honeycomb();
engine::asset::Image waves();
engine::asset::Image soft_glow();   // for additive blending
engine::asset::Image soft_cloud();  // covers what lies behind it
engine::asset::Image seen_ball();   // covers most in its middle, where it is thickest
engine::asset::Image splash();
engine::asset::Image streaks();  // rising
engine::asset::Image whirl();    // dark, with a bright rim
// Makes one of them on a worker thread. What uses it isn't drawn until it is ready.
engine::scene::Handle<engine::asset::Image> painted(const engine::ecs::View& view, engine::asset::Image (*picture)());

// Texture transforms. Cells of the honeycomb are 1.4 m wide, moved by this share of the texture.
std::array<engine::Vec4, 2> whirled(float angle);
std::array<engine::Vec4, 2> cells_in_metres(float moved = 0);

// Additive and double-sided.
engine::scene::Material light_of(engine::Vec3 colour, engine::scene::Handle<engine::asset::Image> picture = {});

// Metres from the eye. Light fades out between them, or it would cover the whole picture when near.
inline constexpr float fades_from = 1.6f, fades_to = 0.5f;
// The share that is left of a barrier's light even there.
inline constexpr float left_of_barrier = 0.35f;
engine::scene::Material fading(engine::scene::Material light, float left = 0);

}  // namespace qv_show::effects

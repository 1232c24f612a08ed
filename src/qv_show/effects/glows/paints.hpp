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
engine::asset::Image soft_ball();   // covers most in its middle, where it is thickest
engine::asset::Image splash();
engine::asset::Image streaks();  // rising
engine::asset::Image whirl();    // dark, with a bright rim
// Makes one of them on a worker thread. What uses it isn't drawn until it is ready.
engine::scene::Handle<engine::asset::Image> make_texture(const engine::ecs::View& view,
                                                         engine::asset::Image (*picture)());

// Texture transforms. Cells of the honeycomb are 1.4 m wide, moved by this share of the texture.
std::array<engine::Vec4, 2> rotated_uv(float angle);
std::array<engine::Vec4, 2> honeycomb_uv(float moved = 0);

// Additive and double-sided.
engine::scene::Material light_of(engine::Vec3 colour, engine::scene::Handle<engine::asset::Image> picture = {});

// Metres from the eye. Light fades out between them, or it would cover the whole picture when near.
inline constexpr float near_fade_start = 1.6f, near_fade_end = 0.5f;
// The share that is left of a barrier's light even there.
inline constexpr float barrier_near_light = 0.35f;
engine::scene::Material fading_near_eye(engine::scene::Material light, float left = 0);

}  // namespace qv_show::effects

#pragma once

#include <array>

#include "engine/asset/image.hpp"
#include "engine/scene/components.hpp"

// What light is painted with.
namespace qv_show::effects {

engine::asset::Image honeycomb();
engine::asset::Image waves();
engine::asset::Image soft_glow();   // to be added
engine::asset::Image soft_cloud();  // covers what lies behind it
engine::asset::Image seen_ball();   // the more of it one looks through, the more it covers
engine::asset::Image splash();
engine::asset::Image streaks();  // that rise
engine::asset::Image whirl();    // dark, with a bright rim
// One of them, made beside the frame. What shows it is not drawn before.
engine::scene::Handle<engine::asset::Image> painted(const engine::ecs::View& view, engine::asset::Image (*picture)());

// How they lie on what they are painted on. Cells of the honeycomb are 1.4 m wide, moved by this share of a cell.
std::array<engine::Vec4, 2> whirled(float angle);
std::array<engine::Vec4, 2> cells_in_metres(float moved = 0);

// Added to what lies behind it, from both sides.
engine::scene::Material light_of(engine::Vec3 colour, engine::scene::Handle<engine::asset::Image> picture = {});

// Metres from the eye: what is fine to look at from farther off would lie over the whole picture.
inline constexpr float fades_from = 1.6f, fades_to = 0.5f;
// What bars the way is still seen there.
inline constexpr float left_of_barrier = 0.35f;
engine::scene::Material fading(engine::scene::Material light, float left = 0);

}  // namespace qv_show::effects

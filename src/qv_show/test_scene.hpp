#pragma once

#include "engine/app/app.hpp"
#include "engine/asset/mesh.hpp"
#include "engine/render/scene.hpp"

// The Cube seen from space: a scene that needs no match, for trying out cards and effects.
namespace qv_show::test_scene {

struct CubeRoot {};

struct Rules {
    bool opposite_corner = false;  // orange, yellow and blue in place of red, white and green
    bool turns = false;            // slowly, for a window rather than a single picture
    bool hdr = true;               // else whatever is brighter than white is clipped
    bool bloom = true, fog = false, shadows = true, ambient_occlusion = false, contact_shadows = false;
    bool mirrors = false, depth_prepass = false;
    bool light_from_sky = false;  // ambient light from the sky's picture instead of fixed colours
    engine::render::Smoothing smoothing = engine::render::Smoothing::msaa4;
};

void add_cube_scene(engine::app::App& app, const Rules& rules);

// A cube with rounded edges and walls between its rooms, coloured by its faces.
engine::asset::Mesh rounded_cube(std::uint32_t rooms, float half, float radius, float wall_height);

}  // namespace qv_show::test_scene

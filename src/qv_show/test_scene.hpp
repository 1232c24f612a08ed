#pragma once

#include "engine/app/app.hpp"
#include "engine/asset/mesh.hpp"
#include "engine/render/scene.hpp"

// The Cube as one sees it from space: a scene that needs no match, for trying out cards and effects.
namespace qv_show::test_scene {

struct CubeRoot {};

struct Rules {
    bool opposite_corner = false;  // orange, yellow and blue in place of red, white and green
    bool turns = false;            // slowly, for a window that somebody looks at
    bool hdr = true;               // else what is brighter than white is cut off
    bool bloom = true, fog = false, shadows = true, corner_shade = false, contact_shadows = false;
    bool mirrors = false, lit_once = false;
    bool light_from_sky = false;  // instead of an even one
    engine::render::Smoothing smoothing = engine::render::Smoothing::msaa4;
};

void add_cube_scene(engine::app::App& app, const Rules& rules);

// A cube with rounded edges and walls between its rooms, coloured by its faces.
engine::asset::Mesh rounded_cube(std::uint32_t rooms, float half, float radius, float wall_height);

}  // namespace qv_show::test_scene

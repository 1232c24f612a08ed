#pragma once

#include "engine/math.hpp"
#include "qv_sim/config/kinds.hpp"

// How crystals gleam.
namespace qv_show {

struct ThingLook {
    engine::Vec3 colour;  // sRGB
    float roughness = 0.9f, metallic = 0;
    float glow = 0;
};

// Things that reflect shots gleam like amber, whatever they are. Crystals that stop shots are dull. Null for the rest.
const ThingLook* gleam_of(qv_sim::config::PropKind thing, bool mirrors_shots);

}  // namespace qv_show

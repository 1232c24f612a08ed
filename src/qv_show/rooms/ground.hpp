#pragma once

#include "engine/asset/image.hpp"
#include "engine/math.hpp"
#include "qv_sim/config/kinds.hpp"

// The pictures of a biome's ground, painted by a rule for each. One covers a square of four metres and tiles.
namespace qv_show::rooms {

inline constexpr float ground_tile = 4;  // metres

struct GroundPictures {
    engine::asset::Image colours, normals;
    engine::Vec3 average;  // linear
};
// How many slabs lie along a side of the picture; 0 where the ground has no joints.
int slabs_of(qv_sim::config::Biome biome);
// `side` is a power of two. The same biome gives the same pixels everywhere.
GroundPictures paint_ground(qv_sim::config::Biome biome, std::uint32_t side);

}  // namespace qv_show::rooms

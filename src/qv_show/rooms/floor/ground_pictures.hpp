#pragma once

#include "engine/asset/image.hpp"
#include "engine/math.hpp"
#include "qv_sim/config/kinds.hpp"

// Procedural ground textures. Each covers a square of four metres and tiles.
namespace qv_show::rooms {

// One for each biome, at its number, then the gravel of clearings.
inline constexpr std::size_t gravel = qv_sim::config::biome_count, ground_count = gravel + 1;

inline constexpr float ground_tile = 4;  // metres

struct GroundTextures {
    engine::asset::Image colours, normals;
    engine::Vec3 average;  // linear
};
// How many slabs lie along a side of the texture; 0 where the ground has no joints.
int slabs_of(qv_sim::config::Biome biome);
// `side` is a power of two. The same ground gives the same pixels everywhere.
GroundTextures paint_ground(std::size_t ground, std::uint32_t side);

}  // namespace qv_show::rooms

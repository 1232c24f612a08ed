#pragma once

#include "engine/asset/mesh.hpp"

// Shapes around the origin, with normals and texture coordinates.
namespace engine::asset {

Mesh box(Vec3 half);                                    // 24 vertices: every face has its own
Mesh sphere(float radius, std::uint32_t subdivisions);  // an icosahedron, subdivided that many times
Mesh plane(float half);                                 // faces +y
Mesh cylinder(float radius, float half_height, std::uint32_t sides);
Mesh torus(float radius, float pipe_radius, std::uint32_t sides, std::uint32_t pipe_sides);  // lies flat
// Upright: a cylinder between two hemispheres.
Mesh capsule(float radius, float half_height, std::uint32_t longitudes, std::uint32_t latitudes);

}  // namespace engine::asset

#pragma once

#include <array>
#include <optional>
#include <span>

#include "engine/asset/mesh.hpp"

// Meshes built by code. Winding order takes care of itself: a triangle faces the side that its vertices' normals point
// to. Degenerate triangles are left out.
namespace brenic_api {

using engine::Vec3;
using engine::Vec4;
using engine::asset::Mesh;

// Returns the index of the new vertex.
std::uint32_t add_vertex(Mesh& mesh, Vec3 position, Vec3 normal, std::optional<Vec4> colour = {});
void add_triangle(Mesh& mesh, std::uint32_t a, std::uint32_t b, std::uint32_t c);
void add_quad(Mesh& mesh, const std::array<Vec3, 4>& corners, const std::array<Vec3, 4>& normals,
              std::optional<Vec4> colour = {});
// The polygon must be convex.
void add_polygon(Mesh& mesh, std::span<const Vec3> points, Vec3 normal, std::optional<Vec4> colour = {});

// Both must have the same attributes, unless one is empty.
void join(Mesh& into, Mesh other);

// Checks the mesh, computes its bounds and marks it as only for drawing.
Mesh finished(Mesh mesh);

// The soft round shadow under things: radius 1, in the plane y = 0.
Mesh shadow_disc();

}  // namespace brenic_api

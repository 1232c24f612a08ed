#pragma once

#include <array>
#include <optional>
#include <span>

#include "engine/asset/mesh.hpp"

// Geometry that the game builds by hand. Nobody has to think about which way round a triangle's corners run: it faces
// the side that its vertices' normals point to. Triangles without an area are left out.
namespace brenic_api {

using engine::Vec3;
using engine::Vec4;
using engine::asset::Mesh;

// Gives the index of the new vertex.
std::uint32_t add_vertex(Mesh& mesh, Vec3 position, Vec3 normal, std::optional<Vec4> colour = {});
void add_triangle(Mesh& mesh, std::uint32_t a, std::uint32_t b, std::uint32_t c);
void add_quad(Mesh& mesh, const std::array<Vec3, 4>& corners, const std::array<Vec3, 4>& normals,
              std::optional<Vec4> colour = {});
// Of a convex shape.
void add_polygon(Mesh& mesh, std::span<const Vec3> points, Vec3 normal, std::optional<Vec4> colour = {});

// Both must have the same lists filled, unless one is empty.
void join(Mesh& into, Mesh other);

// Checked, measured, and for the card alone.
Mesh finished(Mesh mesh);

// The soft round shadow under things: radius 1, in the plane y = 0.
Mesh shadow_disc();

}  // namespace brenic_api

#pragma once

#include <array>
#include <vector>

#include "engine/asset/mesh.hpp"
#include "engine/gpu/gpu.hpp"

namespace engine::render {

// Stream i holds the vertex attribute of location i; stream 8 the instances.
inline constexpr std::uint32_t vertex_streams = 8, instance_stream = 8;
const std::vector<gpu::VertexInput>& vertex_inputs();

// The values of attributes that a mesh lacks.
struct DefaultVertex {
    gpu::Buffer buffer;
    std::array<gpu::VertexStream, vertex_streams> streams;
};
DefaultVertex make_default_vertex(gpu::Device& device);

// Consecutive triangles of a large mesh.
struct MeshPart {
    std::uint32_t first = 0, count = 0;  // among the indices
    asset::Bounds bounds{};
};

struct Mesh {
    gpu::Buffer buffer, fallback;
    std::array<gpu::VertexStream, vertex_streams> streams;
    gpu::BufferRange indices;
    std::uint32_t count = 0;
    std::uint32_t number = 0;  // draws of one mesh are sorted together
    asset::Bounds bounds;
    std::vector<asset::Bounds> joint_bounds;  // of the vertices that follow each joint, in the bind pose
    std::vector<MeshPart> parts;              // empty if it is small or skinned

    bool skinned() const { return !joint_bounds.empty(); }
};

Mesh upload(gpu::Device& device, const DefaultVertex& fallback, const asset::Mesh& mesh);

}  // namespace engine::render

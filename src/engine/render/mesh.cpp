#include "engine/render/mesh.hpp"

#include <algorithm>
#include <cstring>
#include <numeric>
#include <span>

#include "engine/render/blocks.hpp"
#include "qv_base/invariant.hpp"

namespace engine::render {

const std::vector<gpu::VertexInput>& vertex_inputs() {
    using enum gpu::Attribute;
    static const std::vector<gpu::VertexInput> inputs{
        {0, f32x3, 0},
        {1, f32x3, 1},
        {2, f32x4, 2},
        {3, f32x2, 3},
        {4, f32x2, 4},
        {5, f32x4, 5},
        {6, u16x4, 6},
        {7, f32x4, 7},
        {8, f32x4, instance_stream, 0, true},
        {9, f32x4, instance_stream, 16, true},
        {10, f32x4, instance_stream, 32, true},
        {11, f32x4, instance_stream, 48, true},
        {12, f32x2, instance_stream, 64, true},
    };
    return inputs;
}

namespace {

// Lists one after another, each at a multiple of 16 bytes.
struct Packed {
    std::vector<std::byte> bytes;

    template <class T>
    gpu::BufferRange add(const std::vector<T>& list) {
        const std::size_t offset = (bytes.size() + 15) / 16 * 16, size = list.size() * sizeof(T);
        bytes.resize(offset + size);
        if (size) std::memcpy(bytes.data() + offset, list.data(), size);
        return {nullptr, offset, size};
    }
};

std::vector<asset::Bounds> bounds_of_joints(const asset::Mesh& mesh) {
    std::vector<asset::Bounds> bounds;
    for (std::size_t i = 0; i < mesh.joints.size() && i < mesh.weights.size(); ++i) {
        const Vec4 w = mesh.weights[i];
        const float weights[] = {w.x, w.y, w.z, w.w};
        for (std::size_t k = 0; k < 4; ++k) {
            if (weights[k] <= 0) continue;
            const std::size_t joint = mesh.joints[i][k];
            if (joint >= bounds.size()) bounds.resize(joint + 1);
            bounds[joint].include(mesh.positions[i]);
        }
    }
    return bounds;
}

// Consecutive triangles of a mesh mostly lie close together.
std::vector<MeshPart> parts_of(const std::vector<Vec3>& positions, const std::vector<std::uint32_t>& indices) {
    constexpr std::size_t most = std::size_t{3} * 96;
    std::vector<MeshPart> parts;
    if (indices.size() < 3 * most) return parts;
    for (std::size_t first = 0; first < indices.size(); first += most) {
        const std::span<const std::uint32_t> corners =
            std::span(indices).subspan(first, std::min(most, indices.size() - first));
        MeshPart part{static_cast<std::uint32_t>(first), static_cast<std::uint32_t>(corners.size())};
        for (const std::uint32_t corner : corners) part.bounds.include(positions[corner]);
        parts.push_back(part);
    }
    return parts;
}

std::uint32_t next_number() {
    static std::uint32_t number = 0;
    return ++number;
}

}  // namespace

DefaultVertex make_default_vertex(gpu::Device& device) {
    // White, and a tangent along x; all else is zero.
    const std::vector<float> values{0, 0, 0, 0, 1, 1, 1, 1, 1, 0, 0, 1};
    DefaultVertex made{.buffer = device.make_buffer(gpu::bytes_of(values)), .streams = {}};
    made.streams.fill({{made.buffer.get(), 0, 16}, 0});
    made.streams[2].range.offset = 16;
    made.streams[5].range.offset = 32;
    return made;
}

Mesh upload(gpu::Device& device, const DefaultVertex& fallback, const asset::Mesh& mesh) {
    Mesh made{.buffer = {},
              .fallback = fallback.buffer,
              .streams = fallback.streams,
              .indices = {},
              .number = next_number(),
              .bounds = mesh.bounds.empty() ? asset::bounds_of(mesh.positions) : mesh.bounds,
              .joint_bounds = bounds_of_joints(mesh)};
    const std::size_t vertices = mesh.positions.size();
    Packed packed;
    std::array<bool, vertex_streams> present{};
    const auto add = [&](std::size_t stream, const auto& list) {
        if (list.empty()) return;
        qv_base::invariant(list.size() == vertices, "a vertex attribute has an entry for every vertex");
        present[stream] = true;
        made.streams[stream] = {packed.add(list), sizeof(list[0])};
    };
    add(0, mesh.positions);
    add(1, mesh.normals);
    add(2, mesh.colours);
    add(3, mesh.uv0);
    add(4, mesh.uv1);
    add(5, mesh.tangents);
    add(6, mesh.joints);
    add(7, mesh.weights);
    std::vector<std::uint32_t> indices = mesh.indices;
    if (indices.empty()) {
        indices.resize(vertices / 3 * 3);
        std::iota(indices.begin(), indices.end(), 0u);
    }
    qv_base::invariant(indices.empty() || std::ranges::max(indices) < vertices,
                       "a mesh's indices point at its vertices");
    if (!made.skinned()) made.parts = parts_of(mesh.positions, indices);
    made.indices = packed.add(indices);
    made.count = static_cast<std::uint32_t>(made.indices.size / sizeof(std::uint32_t));
    made.buffer = device.make_buffer(packed.bytes);
    made.indices.buffer = made.buffer.get();
    for (std::size_t i = 0; i < vertex_streams; ++i)
        if (present[i]) made.streams[i].range.buffer = made.buffer.get();
    return made;
}

}  // namespace engine::render

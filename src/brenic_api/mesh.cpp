#include "brenic_api/mesh.hpp"

#include <cmath>
#include <limits>

#include "qv_base/invariant.hpp"

namespace brenic_api {

using qv_base::invariant;

namespace {

std::uint32_t next_index(const Mesh& mesh) {
    invariant(mesh.positions.size() < std::numeric_limits<std::uint32_t>::max(), "a mesh of a game is small");
    return static_cast<std::uint32_t>(mesh.positions.size());
}

template <class T>
void append(std::vector<T>& into, const std::vector<T>& other) {
    into.insert(into.end(), other.begin(), other.end());
}

}  // namespace

std::uint32_t add_vertex(Mesh& mesh, Vec3 position, Vec3 normal, std::optional<Vec4> colour) {
    std::uint32_t index = next_index(mesh);
    mesh.positions.push_back(position);
    mesh.normals.push_back(normal);
    if (colour) mesh.colours.push_back(*colour);
    return index;
}

void add_triangle(Mesh& mesh, std::uint32_t a, std::uint32_t b, std::uint32_t c) {
    std::size_t vertices = mesh.positions.size();
    invariant(a < vertices && b < vertices && c < vertices, "a triangle stands on vertices");
    Vec3 from = mesh.positions[a];
    Vec3 face = cross(mesh.positions[b] - from, mesh.positions[c] - from);
    if (dot(face, face) < 1e-12f) return;
    bool agrees = dot(face, mesh.normals[a] + mesh.normals[b] + mesh.normals[c]) >= 0;
    for (std::uint32_t i : {a, agrees ? b : c, agrees ? c : b}) mesh.indices.push_back(i);
}

void add_quad(Mesh& mesh, const std::array<Vec3, 4>& corners, const std::array<Vec3, 4>& normals,
              std::optional<Vec4> colour) {
    std::uint32_t first = next_index(mesh);
    for (std::size_t i = 0; i < 4; ++i) add_vertex(mesh, corners[i], normals[i], colour);
    add_triangle(mesh, first, first + 1, first + 2);
    add_triangle(mesh, first, first + 2, first + 3);
}

void add_polygon(Mesh& mesh, std::span<const Vec3> points, Vec3 normal, std::optional<Vec4> colour) {
    std::uint32_t first = next_index(mesh);
    for (Vec3 point : points) add_vertex(mesh, point, normal, colour);
    for (std::uint32_t i = 1; i + 1 < points.size(); ++i) add_triangle(mesh, first, first + i, first + i + 1);
}

void join(Mesh& into, Mesh other) {
    if (other.positions.empty()) return;
    if (into.positions.empty()) {
        into = std::move(other);
        return;
    }
    bool same = into.colours.empty() == other.colours.empty() && into.uv0.empty() == other.uv0.empty() &&
                into.uv1.empty() == other.uv1.empty() && into.tangents.empty() == other.tangents.empty();
    invariant(same, "meshes joined must have the same attributes");
    std::uint32_t first = next_index(into);
    append(into.positions, other.positions);
    append(into.normals, other.normals);
    append(into.colours, other.colours);
    append(into.uv0, other.uv0);
    append(into.uv1, other.uv1);
    append(into.tangents, other.tangents);
    into.indices.reserve(into.indices.size() + other.indices.size());
    for (std::uint32_t index : other.indices) into.indices.push_back(first + index);
}

Mesh finished(Mesh mesh) {
    std::size_t count = mesh.positions.size();
    auto fits = [&](const auto& list) { return list.empty() || list.size() == count; };
    invariant(mesh.normals.size() == count, "a normal for every vertex");
    invariant(fits(mesh.colours), "a colour for every vertex");
    invariant(fits(mesh.uv0) && fits(mesh.uv1), "texture coordinates for every vertex");
    invariant(fits(mesh.tangents), "a tangent for every vertex");
    mesh.bounds = engine::asset::bounds_of(mesh.positions);
    mesh.only_for_drawing = true;
    return mesh;
}

Mesh shadow_disc() {
    struct Ring {
        float radius, alpha;
    };
    constexpr Ring rings[] = {{0.45f, 0.8f}, {0.75f, 0.35f}, {1, 0}};
    constexpr std::uint32_t sides = 24;
    constexpr Vec3 up{0, 1, 0};

    Mesh mesh;
    add_vertex(mesh, {}, up, Vec4{0, 0, 0, 1});
    for (Ring ring : rings)
        for (std::uint32_t i = 0; i < sides; ++i) {
            float angle = static_cast<float>(i) * 2 * engine::pi / sides;
            add_vertex(mesh, {ring.radius * std::cos(angle), 0, ring.radius * std::sin(angle)}, up,
                       Vec4{0, 0, 0, ring.alpha});
        }
    for (std::uint32_t j = 1; j <= sides; ++j) {
        std::uint32_t next = j % sides + 1;
        add_triangle(mesh, 0, next, j);
        for (std::uint32_t inner : {0U, sides}) {
            add_triangle(mesh, j + inner, next + inner, next + inner + sides);
            add_triangle(mesh, j + inner, next + inner + sides, j + inner + sides);
        }
    }
    mesh.bounds = engine::asset::bounds_of(mesh.positions);
    return mesh;
}

}  // namespace brenic_api

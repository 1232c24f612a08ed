#include "engine/asset/shapes.hpp"

#include <algorithm>
#include <map>

namespace engine::asset {

namespace {

// A grid of vertices over (u, v) in 0..1, two triangles a cell. `at` gives position and normal.
template <class At>
void add_grid(Mesh& mesh, std::uint32_t columns, std::uint32_t rows, At at) {
    auto first = static_cast<std::uint32_t>(mesh.positions.size());
    for (std::uint32_t row = 0; row <= rows; ++row)
        for (std::uint32_t column = 0; column <= columns; ++column) {
            float u = static_cast<float>(column) / static_cast<float>(columns);
            float v = static_cast<float>(row) / static_cast<float>(rows);
            auto [position, normal] = at(u, v);
            mesh.positions.push_back(position);
            mesh.normals.push_back(normal);
            mesh.uv0.push_back({u, v});
        }
    for (std::uint32_t row = 0; row < rows; ++row)
        for (std::uint32_t column = 0; column < columns; ++column) {
            std::uint32_t a = first + row * (columns + 1) + column, b = a + 1, c = a + columns + 1, d = c + 1;
            for (std::uint32_t i : {a, b, c, b, d, c}) mesh.indices.push_back(i);
        }
}

struct Corner {
    Vec3 position, normal;
};

Mesh finished(Mesh mesh) {
    // Make every triangle counter-clockwise, seen from the side that its normals point to.
    for (std::size_t i = 0; i < mesh.indices.size(); i += 3) {
        std::uint32_t* t = &mesh.indices[i];
        Vec3 a = mesh.positions[t[0]];
        Vec3 face = cross(mesh.positions[t[1]] - a, mesh.positions[t[2]] - a);
        if (dot(face, mesh.normals[t[0]] + mesh.normals[t[1]] + mesh.normals[t[2]]) < 0) std::swap(t[1], t[2]);
    }
    mesh.bounds = bounds_of(mesh.positions);
    return mesh;
}

// The direction at longitude `u` and latitude `v`, both 0..1 around and from top to bottom.
Vec3 on_globe(float u, float v) {
    float around = u * 2 * pi, down = v * pi;
    return {std::sin(down) * std::cos(around), std::cos(down), std::sin(down) * std::sin(around)};
}

}  // namespace

Mesh box(Vec3 half) {
    Mesh mesh;
    for (std::size_t axis = 0; axis < 3; ++axis)
        for (float side : {1.0f, -1.0f})
            add_grid(mesh, 1, 1, [&](float u, float v) {
                Vec3 p, normal;
                normal[axis] = side;
                p[axis] = side * half[axis];
                std::size_t across = (axis + 1) % 3, up = (axis + 2) % 3;
                p[across] = (u * 2 - 1) * half[across];
                p[up] = (v * 2 - 1) * half[up];
                return Corner{p, normal};
            });
    return finished(std::move(mesh));
}

Mesh sphere(float radius, std::uint32_t subdivisions) {
    const float t = (1 + std::sqrt(5.0f)) / 2;
    std::vector<Vec3> points{{-1, t, 0},  {1, t, 0},  {-1, -t, 0}, {1, -t, 0}, {0, -1, t},  {0, 1, t},
                             {0, -1, -t}, {0, 1, -t}, {t, 0, -1},  {t, 0, 1},  {-t, 0, -1}, {-t, 0, 1}};
    std::vector<std::uint32_t> triangles{0, 11, 5,  0, 5,  1, 0, 1, 7, 0, 7,  10, 0, 10, 11, 1, 5, 9, 5, 11,
                                         4, 11, 10, 2, 10, 7, 6, 7, 1, 8, 3,  9,  4, 3,  4,  2, 3, 2, 6, 3,
                                         6, 8,  3,  8, 9,  4, 9, 5, 2, 4, 11, 6,  2, 10, 8,  6, 7, 9, 8, 1};
    for (std::uint32_t round = 0; round < subdivisions; ++round) {
        std::map<std::pair<std::uint32_t, std::uint32_t>, std::uint32_t> middles;
        auto middle = [&](std::uint32_t a, std::uint32_t b) {
            auto [found, is_new] = middles.try_emplace(std::minmax(a, b), static_cast<std::uint32_t>(points.size()));
            if (is_new) points.push_back(normalized(points[a]) + normalized(points[b]));
            return found->second;
        };
        std::vector<std::uint32_t> finer;
        for (std::size_t i = 0; i < triangles.size(); i += 3) {
            std::uint32_t a = triangles[i], b = triangles[i + 1], c = triangles[i + 2];
            std::uint32_t ab = middle(a, b), bc = middle(b, c), ca = middle(c, a);
            for (std::uint32_t k : {a, ab, ca, b, bc, ab, c, ca, bc, ab, bc, ca}) finer.push_back(k);
        }
        triangles = std::move(finer);
    }
    Mesh mesh{.indices = std::move(triangles)};
    for (Vec3 p : points) {
        Vec3 normal = normalized(p);
        mesh.normals.push_back(normal);
        mesh.positions.push_back(normal * radius);
        mesh.uv0.push_back({std::atan2(normal.z, normal.x) / (2 * pi) + 0.5f, std::acos(normal.y) / pi});
    }
    return finished(std::move(mesh));
}

Mesh plane(float half) {
    Mesh mesh;
    add_grid(mesh, 1, 1, [&](float u, float v) {
        return Corner{{(u * 2 - 1) * half, 0, (v * 2 - 1) * half}, {0, 1, 0}};
    });
    return finished(std::move(mesh));
}

Mesh cylinder(float radius, float half_height, std::uint32_t sides) {
    Mesh mesh;
    auto round = [](float u) { return Vec3{std::cos(u * 2 * pi), 0, std::sin(u * 2 * pi)}; };
    add_grid(mesh, sides, 1, [&](float u, float v) {
        return Corner{round(u) * radius + Vec3{0, (v * 2 - 1) * half_height, 0}, round(u)};
    });
    for (float side : {1.0f, -1.0f})
        add_grid(mesh, sides, 1, [&](float u, float v) {
            return Corner{round(u) * (radius * v) + Vec3{0, side * half_height, 0}, {0, side, 0}};
        });
    return finished(std::move(mesh));
}

Mesh torus(float radius, float pipe_radius, std::uint32_t sides, std::uint32_t pipe_sides) {
    Mesh mesh;
    add_grid(mesh, sides, pipe_sides, [&](float u, float v) {
        Vec3 out{std::cos(u * 2 * pi), 0, std::sin(u * 2 * pi)};
        Vec3 normal = out * std::cos(v * 2 * pi) + Vec3{0, std::sin(v * 2 * pi), 0};
        return Corner{out * radius + normal * pipe_radius, normal};
    });
    return finished(std::move(mesh));
}

Mesh capsule(float radius, float half_height, std::uint32_t longitudes, std::uint32_t latitudes) {
    Mesh mesh;
    // The ring at the equator exists twice, once for each half.
    const std::uint32_t rows = latitudes + 1;
    add_grid(mesh, longitudes, rows, [&](float u, float v) {
        auto row = static_cast<std::uint32_t>(std::lround(v * static_cast<float>(rows)));
        bool upper = row <= latitudes / 2;
        Vec3 normal = on_globe(u, static_cast<float>(upper ? row : row - 1) / static_cast<float>(latitudes));
        return Corner{normal * radius + Vec3{0, upper ? half_height : -half_height, 0}, normal};
    });
    return finished(std::move(mesh));
}

}  // namespace engine::asset

#include "qv_show/effects/cube/cube_light.hpp"

#include <algorithm>
#include <cmath>
#include <functional>

#include "qv_show/effects/glows/weave.hpp"

namespace qv_show::effects {

namespace {

using engine::pi;
using engine::Vec2;
using engine::Vec3;
using qv_sim::geom::Shape;

float square(float a) { return a * a; }

constexpr Vec2 corners[] = {{1, 1}, {-1, 1}, {-1, -1}, {1, -1}};

// The distance along a closed line to each of its points, and last the length of all of it.
std::vector<float> lengths_along(const std::vector<Vec2>& line) {
    std::vector<float> lengths{0};
    for (std::size_t k = 0; k < line.size(); ++k) {
        const Vec2 from = line[k], to = line[(k + 1) % line.size()];
        lengths.push_back(lengths.back() + std::hypot(to.x - from.x, to.y - from.y));
    }
    return lengths;
}

// ---- Veils

constexpr std::size_t steps_per_corner = 12;

Vec2 veil_point(const Shape& shape, std::size_t k, float radius) {
    const std::size_t corner = k / steps_per_corner % 4;
    const float angle = (static_cast<float>(corner) +
                         static_cast<float>(k % steps_per_corner) / static_cast<float>(steps_per_corner - 1)) *
                        pi / 2;
    return {corners[corner].x * shape.flat_half + radius * std::cos(angle),
            corners[corner].y * shape.flat_half + radius * std::sin(angle)};
}

Mesh flat_rings(const Shape& shape, const std::vector<float>& radii, const std::function<float(float)>& light) {
    constexpr std::size_t around = 4 * steps_per_corner;
    std::vector<Vec2> floor;
    for (std::size_t k = 0; k < around; ++k) floor.push_back(veil_point(shape, k, shape.edge_radius));
    const std::vector<float> lengths = lengths_along(floor);
    return ring_mesh(radii.size(), around, [&](std::size_t ring, std::size_t k) {
        const Vec2 at = veil_point(shape, k, radii[ring]);
        return RingPoint{{at.x, at.y, 0}, {0, 0, 1}, {lengths[k], radii[ring] - shape.edge_radius}, light(radii[ring])};
    });
}

// ---- Genesis

struct Outline {
    std::vector<Vec2> points;
    std::vector<float> light;  // less in the middle of the straight edges
};

Outline outline_of(const Shape& shape, float radius) {
    constexpr int arc = 7;
    constexpr float stops[] = {0.04f, 0.1f, 0.2f, 0.35f, 0.5f, 0.65f, 0.8f, 0.9f, 0.96f};
    Outline out;
    const auto add = [&](Vec2 at, float light) {
        out.points.push_back(at);
        out.light.push_back(light);
    };
    for (std::size_t corner = 0; corner < 4; ++corner) {
        const auto on_arc = [&](std::size_t of, float share) {
            const float angle = (static_cast<float>(corner) + share) * pi / 2;
            return Vec2{corners[of].x * shape.flat_half + radius * std::cos(angle),
                        corners[of].y * shape.flat_half + radius * std::sin(angle)};
        };
        for (int k = 0; k <= arc; ++k) add(on_arc(corner, static_cast<float>(k) / arc), 1);
        const Vec2 from = on_arc(corner, 1), to = on_arc((corner + 1) % 4, 1);
        const float length = std::hypot(to.x - from.x, to.y - from.y);
        for (const float stop : stops)
            add({from.x + stop * (to.x - from.x), from.y + stop * (to.y - from.y)},
                0.3f + 0.7f * std::exp(-std::min(stop, 1 - stop) * length / 3));
    }
    return out;
}

// Extrudes the outline along z: one ring at `at(row)` for each row from `first` to `last`.
template <class At, class Light>
Mesh tube(const Outline& outline, int first, int last, At at, Light light, bool dim_edges) {
    const std::vector<float> lengths = lengths_along(outline.points);
    const std::size_t around = outline.points.size();
    return ring_mesh(static_cast<std::size_t>(last - first + 1), around, [&](std::size_t row, std::size_t k) {
        const Vec2 point = outline.points[k % around];
        const float z = at(first + static_cast<int>(row));
        return RingPoint{{point.x, point.y, z},
                         engine::normalized(Vec3{point.x, point.y, 0}),
                         {lengths[k], z},
                         light(z) * (dim_edges ? outline.light[k % around] : 1)};
    });
}

}  // namespace

Mesh veil(const Shape& shape, float reach) {
    const float floor = shape.edge_radius, top = floor + reach;
    std::vector<float> radii{std::max(floor - 0.5f, 0.0f)};
    for (float radius = floor; radius < top; radius += radius < floor + 3 ? 0.4f : 1.0f) radii.push_back(radius);
    radii.push_back(top);
    return flat_rings(shape, radii, [&](float radius) {
        const float up = radius - floor;
        const float upper = std::clamp((radius - (top - 1.4f)) / 1.4f, 0.0f, 1.0f);
        return (up < 0 ? 1.72f : 1.4f * std::exp(-up / 1.1f) + 0.32f) + 0.9f * upper * upper;
    });
}

Mesh veil_rims(const Shape& shape, float reach) {
    const float floor = shape.edge_radius, top = floor + reach;
    return flat_rings(shape, {floor - 0.05f, floor + 0.12f, floor + 0.13f, top - 0.23f, top - 0.22f, top},
                      [&](float radius) { return radius > floor + 0.125f && radius < top - 0.225f ? 0.0f : 1.0f; });
}

GenesisMeshes genesis_meshes(const Shape& shape, float height) {
    const Outline outline = outline_of(shape, shape.edge_radius + height);
    const auto far = [](int row) {
        const float share = static_cast<float>(row) / 16;
        return std::copysign(420 * std::pow(std::abs(share), 1.5f), share);
    };
    GenesisMeshes meshes;
    meshes.beam = tube(
        outline, -16, 16, far, [](float z) { return 1 / (1 + square(z / 45)); }, true);
    meshes.trail = tube(
        outline, -8, 0, [](int row) { return static_cast<float>(row) / 8; },
        [](float z) { return (1 + z) * square(1 + z); }, false);
    meshes.band = tube(
        outline, -4, 4, [](int row) { return static_cast<float>(row) / 4; },
        [](float z) { return 1 - square(square(z)); }, false);
    for (engine::Vec2& uv : meshes.band.uv0) uv.y *= shape.flat_half + shape.edge_radius + height;  // stretched later
    constexpr Vec2 rings[] = {{0, 0.3f}, {0.55f, 0.36f}, {0.85f, 0.5f}, {0.96f, 0.9f}, {1, 1.6f}};  // size, light
    const std::size_t around = outline.points.size();
    meshes.plate = ring_mesh(std::size(rings), around, [&](std::size_t ring, std::size_t k) {
        const Vec2 at{outline.points[k % around].x * rings[ring].x, outline.points[k % around].y * rings[ring].x};
        return RingPoint{{at.x, at.y, 0}, {0, 0, 1}, at, rings[ring].y};
    });
    return meshes;
}

engine::Quat along(std::size_t axis) {
    if (axis == 0) return engine::about_axis({0, 1, 0}, pi / 2);
    if (axis == 1) return engine::about_axis({1, 0, 0}, -pi / 2);
    return {};
}

}  // namespace qv_show::effects
